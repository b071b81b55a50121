import type { RangeLocator } from '@/reader/text/LocatorModel'

/** A language into which the server can translate. */
export interface TranslatorLanguage {
  /** Such as "es". */
  language: string
  name: string
}

/** The selected text and everything else that the server needs to define it. */
export interface ExploreData {
  /** The selected text up to its first full stop. */
  term: string
  /** The sentence in which the selection begins. */
  sentence: string
  /** The language into which the term is translated. */
  translatorLanguage: Partial<TranslatorLanguage>
  sentenceLanguage: string
  selectedLocator: RangeLocator | null
  publicationId: string
}

/** The meaning of a term in its sentence. */
export interface ExploreDefinition {
  term?: string
  synonyms?: string[]
  meaning?: string
  translation?: string | string[]
}

/** A Wikipedia article. */
export interface WikiExplanation {
  term: string
  wikiUrl: string
  fullExplanation: string
}

export const createEmptyExploreData = (): ExploreData => ({
  term: '',
  sentence: '',
  translatorLanguage: { language: '', name: '' },
  sentenceLanguage: '',
  selectedLocator: null,
  publicationId: '',
})

/** Whether the data is complete. Otherwise, no definition is requested. */
export const isExploreDataComplete = (data: ExploreData): boolean =>
  Boolean(
    data.term &&
    data.sentence &&
    data.translatorLanguage.name &&
    data.translatorLanguage.language &&
    data.sentenceLanguage,
  )

export const isDefinitionEmpty = ({ term, synonyms, meaning, translation }: ExploreDefinition): boolean =>
  ![term, synonyms, meaning, translation].some((field) => field?.length)

/** Returns the part of the selected text that is looked up: everything before its first full stop. */
export const extractTerm = (text: string): string => text.trim().split('.')[0] ?? ''
