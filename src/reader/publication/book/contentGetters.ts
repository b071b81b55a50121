import type { ReadStore } from '@/core/readerStore'
import { getDirection } from '@/core/utilities/writingDirection'
import {
  createPublicationParaInfo,
  type PublicationParaInfo,
} from '@/library/records/createPublicationParaInfo'
import type { BookState } from '@/reader/publication/book/BookState'
import { findNearestEntry } from '@/reader/publication/book/findNearestEntry'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ParagraphLocator, type PublicationLocator } from '@/reader/text/LocatorModel'

const { getParaNum } = ContentDomUtils

/** Returns the index of a paragraph in `content`, or -1. After `compactStore`, the entry's own `index` is wrong. */
export function findParagraphIndex({ content, contentIndex }: BookState, paraId: string): number {
  const index = contentIndex[paraId]?.index ?? -1
  return content[index]?.id === paraId ? index : content.findIndex(({ id }) => id === paraId)
}

/** Returns the index in `content` of the paragraph that contains a position, or undefined if it is not there. */
function findIndexByLocator(state: BookState, locator: PublicationLocator): number | undefined {
  if (!(locator instanceof ParagraphLocator)) return undefined
  const index = findParagraphIndex(state, locator.prefixedParagraphId)
  return index < 0 ? undefined : index
}

const getParaLanguage = ({ contentIndex, meta }: BookState, paraId: string): string | undefined =>
  contentIndex[paraId]?.language || meta?.language

/** Returns the paragraphs from the start to the end, which is included. */
function getItemsBetween(state: BookState, startParaId: string, endParaId: string): ContentIndexEntry[] {
  const start = findParagraphIndex(state, startParaId)
  return start < 0 ? [] : state.content.slice(start, findParagraphIndex(state, endParaId) + 1)
}

/**
 * Getters of `BookStore` for the list of paragraphs. Those for their text are `textGetters`. `_publicationId` is
 * ignored, because the store contains only the open book.
 *
 * A paragraph has two numbers, which can differ: `getParaNum` returns the one in its id, and `paraNum` is the one that
 * the book shows.
 */
export const contentGetters = {
  getParagraphItems: (state: BookState): ContentIndexEntry[] => state.content,
  getParagraphsSummary: (state: BookState) => (): Readonly<Record<string, ContentIndexEntry>> =>
    state.contentIndex,
  /** Returns the same number as `contentLength`. */
  getTotalParagraphItems: (state: BookState) => (): number => state.content.length,
  contentLength: (state: BookState): number => state.content.length,
  isContentReady: (state: BookState): boolean => state.content.length > 0,
  isPublicationHasRtl: (state: BookState): boolean => state.hasRtlText,

  getPublicationParaMeta:
    (state: BookState) =>
    (paraId: string): ContentIndexEntry | null =>
      state.contentIndex[paraId] ?? null,
  /** Returns the paragraph number that the book shows. */
  getParaNumByParaId:
    (state: BookState) =>
    (_publicationId: string, paraId: string): string | number =>
      state.contentIndex[paraId]?.paraNum ?? '',
  getBlockIdByParaId:
    (state: BookState) =>
    (paraId: string): string | null =>
      state.contentIndex[paraId]?.blockId ?? null,
  getParaIdByBlockId:
    (state: BookState) =>
    (blockId: string): string | null =>
      state.content.find((entry) => entry.blockId === blockId)?.id ?? null,
  getParaLanguage:
    (state: BookState) =>
    (paraId: string): string | undefined =>
      getParaLanguage(state, paraId),
  getParaDirection:
    (state: BookState) =>
    (paraId: string): 'ltr' | 'rtl' =>
      getDirection(getParaLanguage(state, paraId)),
  getPublicationParaInfo:
    (state: BookState, store: ReadStore) =>
    (paraId: string): PublicationParaInfo => {
      const paraNum = state.contentIndex[paraId]?.paraNum ?? ''
      return createPublicationParaInfo(
        paraId,
        store.getters['OpenParameterStore/getSlug'],
        state.meta,
        paraNum,
      )
    },

  /** Returns "para_1" if the list of paragraphs is not loaded yet. */
  getFirstContentParagraph: (state: BookState) => (): string => state.content[0]?.id ?? 'para_1',
  getLastContentParagraph: (state: BookState) => (): string | null => state.content.at(-1)?.id ?? null,
  /** Returns the id of the last paragraph if the index is too large. */
  getParaIdByIndex:
    (state: BookState) =>
    (_publicationId: string, index: number): string | null =>
      (state.content[index] ?? state.content.at(-1))?.id ?? null,
  getNextParaId:
    (state: BookState) =>
    (paraId: string): string => {
      const position = findParagraphIndex(state, paraId)
      if (position < 0) return ''
      return state.content[position + 1]?.id ?? ''
    },
  getParagraphsRange:
    (state: BookState) =>
    (startParaId: string, endParaId: string): ContentIndexEntry[] =>
      getItemsBetween(state, startParaId, endParaId),
  /** Returns the ids of all paragraphs in a range. Its start and end need not exist: see `findNearestEntry`. */
  getParaIdFromStartToEnd:
    (state: BookState) =>
    (startParaId: string, endParaId: string): string[] => {
      if (!startParaId || !endParaId) return []
      const [start, end] = [startParaId, endParaId].map((id) =>
        findNearestEntry(state.content, state.contentIndex, id),
      )
      return start && end ? getItemsBetween(state, start.id, end.id).map(({ id }) => id) : []
    },
  /** Returns the number in the id of the paragraph that is halfway between two positions. */
  getMiddleParaIdNum:
    (state: BookState) =>
    (startLocator: PublicationLocator, endLocator: PublicationLocator): number => {
      const start = findIndexByLocator(state, startLocator) ?? 0
      const end = findIndexByLocator(state, endLocator) ?? start
      const middle = state.content[start + Math.floor((end - start) / 2)]
      if (middle) return getParaNum(middle.id)
      return startLocator instanceof ParagraphLocator ? startLocator._paragraphNumber : 0
    },
  /** Returns whether a paragraph is the last one with words, or comes after it. */
  isParaOutEndContent:
    (state: BookState) =>
    (paraId: string): boolean => {
      const last = state.content.findLast(({ words }) => words > 0)
      return last !== undefined && getParaNum(paraId) >= getParaNum(last.id)
    },

  /** Returns the title of the chapter that contains a paragraph. A single chapter contains the whole book. */
  getChapterNameByParaId:
    (state: BookState) =>
    (_publicationId: string, paraId: string): string => {
      const toc = state.meta?.toc ?? []
      const number = getParaNum(paraId)
      const chapter = toc.length > 1 ? toc.findLast(({ id }) => getParaNum(id) <= number) : toc[0]
      return chapter?.text ?? ''
    },
  isChapter:
    (state: BookState) =>
    (paraId: string): boolean =>
      state.meta?.toc?.some(({ id }) => id === paraId) ?? false,
}
