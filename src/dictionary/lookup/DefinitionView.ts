import { escapeText } from '@/core/SafeMarkup'
import type { ExploreDefinition } from '@/dictionary/lookup/ExploreData'

/** A definition with its lists joined, ready to be displayed. */
export interface DefinitionView {
  term: string
  synonyms: string
  meaning: string
  translation: string
  /** The code of the language of `translation`, such as "ES". */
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

/** Whether the term is explained in the language of the book. The translation then has a label with its language. */
export const hasExplanation = ({ synonyms, meaning }: DefinitionView): boolean => Boolean(synonyms && meaning)

/**
 * Returns the HTML of the note that the user can create from a definition. It contains the translation even if
 * `ExploreDefinitions` hides it.
 */
export function createDefinitionNote(view: DefinitionView): string {
  const { term, synonyms, meaning, translation, translatorLanguageName } = view
  const languageLabel = hasExplanation(view) ? `<strong>${escapeText(translatorLanguageName)}: </strong>` : ''
  return [
    term && `<p><strong>${escapeText(term)}</strong></p>`,
    synonyms && `<p><em style="color: #838485;">${escapeText(synonyms)}</em></p>`,
    meaning && `<p>${escapeText(meaning)}</p>`,
    translation && `<p>${languageLabel}${escapeText(translation)}</p>`,
  ].join('')
}
