import { DictionaryTypeEnum } from '@/core/constants/materials/DictionaryTypeEnum'
import type {
  DefinitionsResult,
  ExampleGroup,
  LearnersEntry,
  Sense,
  ShortRecord,
  StoredEntry,
  UsageExample,
} from '@/dictionary/offline/LearnersEntry'
import type { DictionaryInfo } from '@/dictionary/offline/DictionaryView'

const NO_PART_OF_SPEECH = 'none'

/** Groups examples by their grammar pattern, in the order in which the patterns first occur. */
function groupExamples(examples: UsageExample[] = []): ExampleGroup[] {
  const groups = new Map<string | undefined, UsageExample[]>()
  for (const example of examples) {
    groups.set(example.wsgram, [...(groups.get(example.wsgram) ?? []), example])
  }
  return [...groups].map(([wsgram, verbalIllustrations]) => ({ wsgram, verbalIllustrations }))
}

const groupExamplesOfSense = (sense: Sense<UsageExample[]>): Sense => ({
  ...sense,
  verbalIllustration: groupExamples(sense.verbalIllustration),
  usageNote: (sense.usageNote ?? []).map((note) => ({
    ...note,
    verbalIllustration: groupExamples(note.verbalIllustration),
  })),
})

const isShortRecord = (record: ShortRecord | StoredEntry): record is ShortRecord =>
  'l' in record && 'd' in record && Boolean(record.l && record.d)

/**
 * Converts the records of the dictionary files to the entries that are displayed. Where an entry contains its
 * definition depends on the dictionary:
 * - In a short dictionary, `definition` is the text.
 * - In a full dictionary, `learnersTermInfo.definitionBlock.termDefinition` contains a text for each sense of the word.
 * - `getDefinitionText` also accepts entries that have a list of texts in `definitions`.
 */
export const DefinitionReshaper = {
  /** Expands the abbreviated fields of a record from a short dictionary. Other records need no conversion. */
  remapPropety(
    record: ShortRecord | StoredEntry,
    { dictType }: Pick<DictionaryInfo, 'dictType'>,
  ): StoredEntry {
    if (dictType !== DictionaryTypeEnum.SHORT || !isShortRecord(record)) return record as StoredEntry
    const { id, l, d } = record
    return { id, learnersTermInfo: { name: l.n, PoS: l.s, pronunciation: l.p }, definition: d }
  },

  getPartOfSpeech({ learnersTermInfo, definition }: LearnersEntry<unknown>): string {
    const grammar = typeof definition === 'object' ? definition.grammar : undefined
    return learnersTermInfo?.PoS || grammar?.partOfspeech || NO_PART_OF_SPEECH
  },

  /** Groups the examples of an entry by their grammar pattern. */
  reGroupProp(entry: StoredEntry): LearnersEntry {
    const { learnersTermInfo, definedRunOnEntrys = [], undefinedRunOnEntrys = [] } = entry
    // Such an entry is not displayed, so its examples can stay as they are.
    if (!learnersTermInfo) return entry as unknown as LearnersEntry
    const { definitionBlock } = learnersTermInfo
    const termDefinition = (definitionBlock?.termDefinition ?? []).map(groupExamplesOfSense)
    return {
      ...entry,
      learnersTermInfo: { ...learnersTermInfo, definitionBlock: { ...definitionBlock, termDefinition } },
      definedRunOnEntrys: definedRunOnEntrys.map((runOn) => ({
        ...runOn,
        definitionBlock: {
          ...runOn.definitionBlock,
          termDefinition: (runOn.definitionBlock?.termDefinition ?? []).map(groupExamplesOfSense),
        },
      })),
      undefinedRunOnEntrys: undefinedRunOnEntrys.map((runOn) => ({
        ...runOn,
        verbalIllustrations: groupExamples(runOn.verbalIllustrations),
      })),
    }
  },

  /** Returns the first definition that is not empty, or "". */
  getDefinitionText({ learnersTermInfo, definition, definitions = [] }: LearnersEntry<unknown>): string {
    const senses = learnersTermInfo?.definitionBlock?.termDefinition ?? []
    return (
      senses.find((sense) => sense.definition?.trim())?.definition ||
      (typeof definition === 'string' && definition.trim()) ||
      definitions.find(({ text }) => text)?.text ||
      ''
    )
  },
  hasDefinitionText: (entry: LearnersEntry<unknown>): boolean =>
    DefinitionReshaper.getDefinitionText(entry) !== '',

  /** Returns the id of the first entry from the first dictionary, or "" if that dictionary has none. */
  getTermFromDefinitionsResp: (results: Partial<DefinitionsResult['definitions'][number]>[]): string =>
    results[0]?.definition?.[0]?.id ?? '',
}
