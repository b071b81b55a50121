import { escapeText } from '@/core/SafeMarkup'
import type { ExploreDefinition } from '@/dictionary/lookup/ExploreData'

/** A definition as it is shown. */
export interface DefinitionView {
  term: string
  synonyms: string
  meaning: string
  translation: string
  /** Of the translation, in capitals. */
  translatorLanguageName: string
}

export const createDefinitionView = (
  { term = '', synonyms = [], meaning = '', translation = '' }: ExploreDefinition,
  language = '',
): DefinitionView => ({
  term,
  synonyms: [synonyms].flat().join(', '),
  meaning,
  translation: [translation].flat().join(', '),
  translatorLanguageName: language.toUpperCase(),
})

/** The note that is made of a definition. */
export function createDefinitionNote(view: DefinitionView): string {
  const { term, synonyms, meaning, translation, translatorLanguageName } = view
  const label = synonyms && meaning ? `<strong>${escapeText(translatorLanguageName)}: </strong>` : ''
  return [
    term && `<p><strong>${escapeText(term)}</strong></p>`,
    synonyms && `<p><em style="color: #838485;">${escapeText(synonyms)}</em></p>`,
    meaning && `<p>${escapeText(meaning)}</p>`,
    translation && `<p>${label}${escapeText(translation)}</p>`,
  ].join('')
}
