import type { DictionaryType } from '@/core/constants/materials/DictionaryTypeEnum'

// The texts of an entry may hold inline markup. The names are those of the dictionary files.

export interface UsageExample {
  wsgram?: string
  example: string
}

/** Examples of one grammar pattern. */
export interface ExampleGroup {
  wsgram?: string
  verbalIllustrations: UsageExample[]
}

interface TextItem {
  text?: string
}

export interface UsageNote<Examples> extends TextItem {
  verbalIllustration?: Examples
}

export interface Sense<Examples = ExampleGroup[]> {
  senseNumber?: string
  senseSubNumber?: string
  senseSpecificLabel?: string
  bnote?: string
  sgramWsgram?: string
  sgramForms?: { label?: string; form?: string }[]
  phraseVerb?: { phraseLabel?: string; phraseVerb?: string }[]
  definition?: string
  synonymsCrossRef?: string
  verbalIllustration?: Examples
  usageNote?: UsageNote<Examples>[]
  directionCrossReference?: TextItem[]
  snote?: { text?: string; verbalIllustration?: UsageExample[] }[]
}

interface Inflation {
  inflationLabel?: string
  inflationForm?: string
}

interface DefinitionBlock<Examples> {
  grammar?: string
  subjectableLabel?: string
  termDefinition?: Sense<Examples>[]
}

interface DefinedRunOnEntry<Examples> {
  name?: string
  PoS?: string
  definitionBlock?: DefinitionBlock<Examples>
  variantSpelling?: { variantLabel?: string; variantForm?: string }[]
  directionalCrossReference?: TextItem[]
  sNoteBox?: string
}

interface UndefinedRunOnEntry<Examples> {
  name?: string
  pronunciation?: string[]
  PoS?: string
  inflation?: Inflation[]
  grammar?: string
  verbalIllustrations?: Examples
}

/** An entry as a dictionary file holds it: its examples are not grouped yet. */
export interface LearnersEntry<Examples = ExampleGroup[]> {
  /** The headword as it is shown. */
  id: string
  learnersTermInfo?: {
    name?: string
    PoS?: string
    /** Of a full entry a list. */
    pronunciation?: string | string[]
    inflation?: Inflation[]
    artRef?: string
    definitionBlock?: DefinitionBlock<Examples>
    cognateCrossEntrys?: { cognateLabel?: string; cognateTargetWord?: string }[]
  }
  definition?: string | { grammar?: { partOfspeech?: string } }
  definitions?: TextItem[]
  definedRunOnEntrys?: DefinedRunOnEntry<Examples>[]
  undefinedRunOnEntrys?: UndefinedRunOnEntry<Examples>[]
  dirCrossRefSect?: string
  /** 1000 stands for an entry without a number. */
  frequencyNumber?: number
  dictionaryId?: string
  dictType?: DictionaryType
  index?: number
  inFlashcards?: boolean
}

export type StoredEntry = LearnersEntry<UsageExample[]>

/** What a short dictionary keeps of a word. */
export interface ShortRecord {
  id: string
  /** Name, part of speech and pronunciation. */
  l: { n: string; s: string; p: string }
  d: string
}

export interface DefinitionsResult {
  count: number
  searchTerm: string
  term: string
  /** One for each dictionary that knows the word. */
  definitions: { definition: LearnersEntry[]; dictName?: string }[]
}
