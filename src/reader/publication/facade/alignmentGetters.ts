import type { ReadStore } from '@/core/readerStore'
import {
  findAlignmentIndexesByLocator,
  findEndLocatorIndexInAlignment,
  findStartLocatorIndexInAlignment,
  findWordAtTime,
  sliceAlignment,
} from '@/reader/publication/alignmentLookups'
import { getFromTypeStore } from '@/reader/publication/facade/forwardToTypeStore'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import {
  deserialize,
  type InTextLocator,
  InTextRangeLocator,
  ParagraphLocator,
  type RangeLocator,
} from '@/reader/text/LocatorModel'

const findAlignment = (
  { storeName }: PublicationState,
  store: ReadStore,
  publicationId: string,
  paraId: string,
): ParagraphAlignment | undefined =>
  getFromTypeStore(store, storeName, 'getParagraphAlignment')(publicationId, paraId)

/** Returns the ids of the paragraphs whose word times are loaded, in the order of the text. */
const listAlignedParagraphs = ({ storeName }: PublicationState, store: ReadStore): string[] =>
  Object.keys(getFromTypeStore(store, storeName, 'getAlignment')).sort(
    (a, b) => ContentDomUtils.getParaNum(a) - ContentDomUtils.getParaNum(b),
  )

/**
 * Returns the word times of the previous paragraph for which they are loaded. Returns undefined if there is none, and
 * null if the word times of the locator's own paragraph are not loaded.
 */
function getPreviousAlignment(
  state: PublicationState,
  store: ReadStore,
  publicationId: string,
  { prefixedParagraphId }: ParagraphLocator,
): ParagraphAlignment | null | undefined {
  const paragraphs = listAlignedParagraphs(state, store)
  const position = paragraphs.indexOf(prefixedParagraphId)
  if (position < 0) return null
  const previous = paragraphs[position - 1]
  return previous === undefined ? undefined : findAlignment(state, store, publicationId, previous)
}

/**
 * Getters that convert between positions in the text and times in the narration. Times are in ms of the audio file of
 * the paragraph. A `ParagraphAlignment` has two lists: the start and end times of the words, and their locators.
 */
export const alignmentGetters = {
  /** Returns when the word at a position starts, or null if the word times are not loaded. */
  getTimeByLocator:
    (state: PublicationState, store: ReadStore) =>
    (publicationId: string, locator: InTextLocator): number | null => {
      const alignment = findAlignment(state, store, publicationId, locator.prefixedParagraphId)
      if (!alignment) return null
      const [times, words] = alignment
      const [start] = times[findStartLocatorIndexInAlignment(words, locator)] ?? []
      return start ?? null
    },
  /** Returns when the word at a position ends, or null if the word times are not loaded. */
  getEndTimeByLocator:
    (state: PublicationState, store: ReadStore) =>
    (publicationId: string, locator: InTextLocator): number | null => {
      const alignment = findAlignment(state, store, publicationId, locator.prefixedParagraphId)
      if (!alignment) return null
      const [times, words] = alignment
      const [, end] = times[findEndLocatorIndexInAlignment(words, locator)] ?? []
      return end ?? null
    },
  /** Returns when the first word of a paragraph starts. */
  getStartParaTime:
    (state: PublicationState, store: ReadStore) =>
    (publicationId: string, paraId: string): number | undefined => {
      const [times] = findAlignment(state, store, publicationId, paraId) ?? []
      return times?.[0]?.[0]
    },
  /** Returns the locator of the word that is spoken at a time. */
  getLocatorByTime:
    (state: PublicationState, store: ReadStore) =>
    (publicationId: string, paraId: string, ms: number): string | null => {
      const alignment = findAlignment(state, store, publicationId, paraId)
      return (alignment && findWordAtTime(alignment, ms)) ?? null
    },

  findStartLocatorIndexInAlignment: () => findStartLocatorIndexInAlignment,
  findEndLocatorIndexInAlignment: () => findEndLocatorIndexInAlignment,
  findAlignmentIndexesByLocator: () => findAlignmentIndexesByLocator,
  /**
   * Returns the word times of a range, or an empty list if they are not loaded. The offsets of the words are counted
   * from the first of them: see `sliceAlignment`.
   */
  getAlignmentPartFromLocator:
    (state: PublicationState, store: ReadStore) =>
    ({ locator, bookId }: { locator: InTextRangeLocator; bookId: string }): ParagraphAlignment | [] => {
      const alignment = findAlignment(state, store, bookId, locator.startLocator.prefixedParagraphId)
      return alignment?.[0].length ? sliceAlignment(alignment, locator) : []
    },

  /** Returns whether a range ends with the last narrated word of its paragraph. */
  isLastAudioLocator:
    ({ storeName }: PublicationState, store: ReadStore) =>
    (range?: RangeLocator | null): boolean => {
      const end = range?.endLocator
      if (!(end instanceof ParagraphLocator)) return false
      const lastWord = getFromTypeStore(store, storeName, 'getAlignment')[end.prefixedParagraphId]?.[1].at(-1)
      const locator = lastWord === undefined ? undefined : deserialize(lastWord)
      return locator instanceof InTextRangeLocator && locator.endLocator.equals(end)
    },
  /** Whether the narration data is loaded, and at least one paragraph is narrated. */
  hasAlignmentMap: ({ storeName }: PublicationState, store: ReadStore): boolean =>
    Object.keys(getFromTypeStore(store, storeName, 'getAlignmentIndexMap')).length > 0,

  /** Returns the word times of the previous paragraph: see `getPreviousAlignment`. */
  prevParaAlignment:
    (state: PublicationState, store: ReadStore) =>
    (publicationId: string, locator: ParagraphLocator): ParagraphAlignment | null | undefined =>
      getPreviousAlignment(state, store, publicationId, locator),
  /**
   * Returns the word before the one that starts at the locator. Returns undefined if no word starts there, and null if
   * the word times are not loaded or there is no earlier word.
   */
  getPreviousLocator:
    (state: PublicationState, store: ReadStore) =>
    (publicationId: string, locator: InTextLocator): string | null | undefined => {
      const words = findAlignment(state, store, publicationId, locator.prefixedParagraphId)?.[1]
      if (!words) return null
      const index = words.findIndex((word) => {
        const range = deserialize(word)
        return range instanceof InTextRangeLocator && range.startsFrom(locator)
      })
      if (index < 0) return undefined
      if (index > 0) return words[index - 1]
      return getPreviousAlignment(state, store, publicationId, locator)?.[1].at(-1) ?? null
    },
  /** Returns the serialized range of the first narrated word in the locator's paragraph. */
  getClosestAlignmentLocator:
    (state: PublicationState, store: ReadStore) =>
    (publicationId: string, { prefixedParagraphId }: ParagraphLocator): string | null =>
      findAlignment(state, store, publicationId, prefixedParagraphId)?.[1][0] ?? null,
  /** Returns whether the metadata says that the publication is narrated. It is loaded before the narration data. */
  isAudioPublication:
    ({ storeName }: PublicationState, store: ReadStore) =>
    (publicationId: string): boolean =>
      Boolean(getFromTypeStore(store, storeName, 'getMeta')(publicationId)?.audio),
}
