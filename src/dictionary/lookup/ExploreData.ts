import type { RangeLocator } from '@/reader/text/LocatorModel'

/** As the server lists it. */
export interface TranslatorLanguage {
  language: string
  name: string
}

/** What is asked about the present selection. */
export interface ExploreData {
  /** The selected text up to its first full stop. */
  term: string
  /** In which the selection begins. */
  sentence: string
  translatorLanguage: Partial<TranslatorLanguage>
  sentenceLanguage: string
  selectedLocator: RangeLocator | null
  publicationId: string
}

/** What a word means in its sentence. */
export interface ExploreDefinition {
  term?: string
  synonyms?: string[]
  meaning?: string
  translation?: string | string[]
}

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

/** Only this is worth asking about. */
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

/** Up to its first full stop. */
export const toTerm = (text: string): string => text.trim().split('.')[0] ?? ''
