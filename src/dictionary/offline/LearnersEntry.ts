import type { DictionaryType } from '@/core/constants/materials/DictionaryTypeEnum'

// These types describe entries of the dictionary files, which define the names of the fields. All texts can contain
// HTML. `FullDefinition.vue` and `SenseView.vue` show where each of them is displayed.

export interface UsageExample {
  /** The grammar pattern that the example shows. */
  wsgram?: string
  example: string
}

/** Examples of the same grammar pattern. */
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

/** One of the meanings of a word or expression. */
export interface Sense<Examples = ExampleGroup[]> {
  senseNumber?: string
  senseSubNumber?: string
  senseSpecificLabel?: string
  /** A note that is displayed in bold. */
  bnote?: string
  /** The grammar pattern of the whole sense, not only of a group of examples. */
  sgramWsgram?: string
  sgramForms?: { label?: string; form?: string }[]
  phraseVerb?: { phraseLabel?: string; phraseVerb?: string }[]
  definition?: string
  synonymsCrossRef?: string
  verbalIllustration?: Examples
  usageNote?: UsageNote<Examples>[]
  directionCrossReference?: TextItem[]
  /** Notes whose examples are not grouped, unlike those of `usageNote`. */
  snote?: { text?: string; verbalIllustration?: UsageExample[] }[]
}

/** A form of the word, such as "children" in the entry "child". The files call it "inflation". */
export interface Inflection {
  inflationLabel?: string
  inflationForm?: string
}

interface DefinitionBlock<Examples> {
  grammar?: string
  subjectableLabel?: string
  termDefinition?: Sense<Examples>[]
}

/** An expression that contains the word and has its own definition, such as "hang on" in the entry "hang". */
interface DefinedRunOnEntry<Examples> {
  name?: string
  PoS?: string
  definitionBlock?: DefinitionBlock<Examples>
  variantSpelling?: { variantLabel?: string; variantForm?: string }[]
  directionalCrossReference?: TextItem[]
  sNoteBox?: string
}

/** A word that is derived from the word and needs no definition, such as "slowness" in the entry "slow". */
interface UndefinedRunOnEntry<Examples> {
  name?: string
  pronunciation?: string[]
  PoS?: string
  inflation?: Inflection[]
  grammar?: string
  verbalIllustrations?: Examples
}

/** An entry of the dictionary. `Examples` is a list of groups or, in the files, of single examples. */
export interface LearnersEntry<Examples = ExampleGroup[]> {
  /** The word that the entry explains, as it is displayed. */
  id: string
  learnersTermInfo?: {
    name?: string
    PoS?: string
    /** A single text in short dictionaries, and a list in full ones. */
    pronunciation?: string | string[]
    inflation?: Inflection[]
    artRef?: string
    definitionBlock?: DefinitionBlock<Examples>
    cognateCrossEntrys?: { cognateLabel?: string; cognateTargetWord?: string }[]
  }
  /** The text of a short definition. In other entries, this can be an object with the part of speech. */
  definition?: string | { grammar?: { partOfspeech?: string } }
  definitions?: TextItem[]
  definedRunOnEntrys?: DefinedRunOnEntry<Examples>[]
  undefinedRunOnEntrys?: UndefinedRunOnEntry<Examples>[]
  dirCrossRefSect?: string
  /** Common words have low frequency numbers. Entries with 1000 are displayed without their position in the list. */
  frequencyNumber?: number

  // The dictionary files do not contain the fields below. `OfflineDictionaryEngine` adds them.

  dictionaryId?: string
  dictType?: DictionaryType
  /** The position among the entries that were found in the same dictionary, starting with 0. */
  index?: number
  /** Always false. */
  inFlashcards?: boolean
}

/** An entry as it is stored in a dictionary file. */
export type StoredEntry = LearnersEntry<UsageExample[]>

/** An entry in the file of a short dictionary. */
export interface ShortRecord {
  id: string
  /** Name, part of speech and pronunciation. */
  l: { n: string; s: string; p: string }
  /** The definition. */
  d: string
}

/** What a lookup has found in one or more dictionaries. */
export interface DefinitionsResult {
  /** The number of dictionaries that contain the word. */
  count: number
  searchTerm: string
  /** The id of the first entry from the first dictionary, or "" if that dictionary has none. */
  term: string
  /** One item for each dictionary that contains the word. */
  definitions: { definition: LearnersEntry[]; dictName?: string }[]
}
