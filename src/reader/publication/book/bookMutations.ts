/*
 * Applies loaded data and user changes to the state of the open book, while the actions do the
 * loading and commit the results here. Text arrives in two steps: an index first builds the list
 * of paragraphs, then chunks of bytes fill in their text, so the second step needs the entries of
 * the first. The lists and the lookups by paragraph id describe the same paragraphs and have to
 * change together. Except for a check of the book id when metadata is stored, nothing here detects
 * outdated results, so callers check that before they commit.
 */
import { pickBy } from 'es-toolkit'
import { markRaw } from 'vue'
import type { BookMetaFile } from '@/assets/BookMetaFile'
import type { AlignmentIndexFile, ContentIndexFile, PauseMap } from '@/assets/PublicationFiles'
import { sanitizeBook } from '@/core/sanitize'
import { parseRawIndex } from '@/core/utilities/parseRawIndex'
import { utf8ArrayToStr } from '@/core/utilities/utf8ArrayToStr'
import { getDirection } from '@/core/utilities/writingDirection'
import { type BookSeoResponse, createBookSeo } from '@/library/records/BookSeo'
import { createMeta } from '@/library/records/createMeta'
import type { BookMeta } from '@/library/records/PublicationMeta'
import {
  type BookDataState,
  BookDataStates,
  type BookState,
  createAudioState,
  createBookState,
} from '@/reader/publication/book/BookState'
import { buildAlignmentIndex } from '@/reader/publication/book/buildAlignmentIndex'
import { buildContentIndex } from '@/reader/publication/book/buildContentIndex'
import { sanitizeParagraphs } from '@/reader/publication/book/sanitizeParagraphs'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'
import { createLookup } from '@/reader/publication/createLookup'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'
import {
  createSearchNavigation,
  type SearchNavigationState,
} from '@/reader/publication/SearchNavigationState'

/**
 * The input of `addPublicationContentFromChunk`, which writes into the objects of `contentRange`.
 * They have to be the entries of the store itself, because text written to copies would not reach
 * `content`.
 */
interface LoadedText {
  /**
   * Used only in the error message of `decodeParagraph`.
   */
  bookId: string
  /** Consecutive paragraphs of `content`. */
  contentRange: ContentIndexEntry[]
  /** The bytes of these paragraphs. */
  contentChunk: ArrayBuffer
}

/**
 * Decodes one paragraph of the chunk. The whole chunk cannot be decoded first, because positions in it are in bytes.
 */
function decodeParagraph(
  { bookId, contentRange, contentChunk }: LoadedText,
  entry: ContentIndexEntry,
): string {
  const { id, start, offset: byteLength } = entry
  // Positions in the index count from the start of the whole text, but the chunk begins at its
  // first paragraph. If that one starts at 1000, a paragraph at 1300 with 200 bytes occupies bytes
  // 300 to 500 of the chunk.
  const from = start - (contentRange[0]?.start ?? start)
  // Checked before the view is created, because `Uint8Array` throws a `RangeError` if the range
  // goes beyond the buffer. A chunk of 450 bytes is too short for the paragraph in the example
  // above.
  const isComplete = from + byteLength <= contentChunk.byteLength
  const text = isComplete ? utf8ArrayToStr(new Uint8Array(contentChunk, from, byteLength)) : ''
  // A paragraph with a length of 0 is validly empty. If bytes were expected, empty text is an
  // error.
  if (text || byteLength === 0) return text
  const message = `Get unexpected empty paragraph ${id}, in book ${bookId} read by range [${start},${byteLength}]`
  throw Object.assign(new Error(message), { type: BookScrollEvents.ERROR_EMPTY_CONTENT })
}

/** Mutations of `BookStore`. */
export const bookMutations = {
  setDataState(state: BookState, dataState: BookDataState): void {
    state.dataState = dataState
  },
  /** Begins a load, so that the results of earlier ones are no longer stored. */
  beginLoad(state: BookState, kind: keyof BookState['latestLoads']): void {
    // A new object is never `===` to an earlier one, so the checks that `createLatestCheck` made
    // for running loads now return false.
    state.latestLoads[kind] = {}
  },
  /**
   * Resets the state, except for `keptFields`. This also resets `latestLoads`, so running loads do not store their
   * results.
   */
  reinitBookItem(state: BookState, keptFields: string[]): void {
    Object.assign(
      state,
      pickBy(createBookState(), (_value, field) => !keptFields.includes(field)),
    )
  },

  /** Removes the metadata. `requestedId` is the publication whose metadata is loaded next. */
  cleanMetaState(state: BookState, requestedId = ''): void {
    state.meta = null
    state.requestedMetaId = requestedId
  },
  /** Stores the metadata, unless another publication is open. */
  setMetaById(state: BookState, { bookId, meta }: { bookId: string; meta: BookMetaFile }): void {
    // The loaded metadata decides which book is open, and the requested id counts only until then.
    // With neither, any metadata is accepted.
    const openId = state.meta?.id ?? state.requestedMetaId
    if (!openId || openId === bookId) state.meta = createMeta(meta)
  },
  setBookSeo(state: BookState, data: BookSeoResponse): void {
    state.bookSeo = createBookSeo(data)
  },
  changeStudyGuide(state: BookState, data: Partial<BookMeta>): void {
    // The merge is shallow: a nested object in `data` replaces the old one completely. Without
    // metadata, nothing changes.
    if (state.meta) Object.assign(state.meta, data)
  },

  /** Removes the list of paragraphs, with their text. */
  cleanContentState(state: BookState): void {
    Object.assign(state, buildContentIndex({}))
  },
  /** Sets the list of paragraphs, still without text. `addPublicationContentFromChunk` adds the text. */
  setPublicationContentIndexById(
    state: BookState,
    payload: { publicationId: string; contentIndex: ContentIndexFile; paraRange?: ParagraphRange | null },
  ): void {
    Object.assign(state, buildContentIndex(payload.contentIndex, payload.paraRange))
    state.dataState = BookDataStates.FULL
  },
  addPublicationContentFromChunk(state: BookState, loaded: LoadedText): void {
    // Grows by one text per decoded paragraph, so after an error its length tells how many
    // paragraphs can be stored. If the third of five fails, the first two are stored and the error
    // still reaches the caller.
    const texts: string[] = []
    try {
      for (const item of loaded.contentRange) texts.push(decodeParagraph(loaded, item))
    } finally {
      // If a paragraph cannot be decoded, those before it are stored anyway.
      const paragraphs = sanitizeParagraphs(texts, sanitizeBook)
      for (const [index, item] of loaded.contentRange.slice(0, texts.length).entries()) {
        item.direction = getDirection(item.language || state.meta?.language)
        state.hasRtlText ||= item.direction === 'rtl'
        // Even an empty paragraph gets a string, because `getContentByParagraphId` takes
        // `undefined` to mean that the text is not loaded yet.
        item.paragraph = paragraphs[index] ?? ''
        // Judged by the decoded text, before sanitizing.
        item.hasContent = texts[index] !== ''
        item.isFirst = item.id === state.content[0]?.id
        item.isLast = item.id === state.content.at(-1)?.id
      }
    }
  },
  /** Keeps only the paragraphs between the two positions. The paragraphs at these positions are removed, too. */
  compactStoreData(state: BookState, bounds: { contentStatIndex: number; contentEndIndex: number }): void {
    const { contentStatIndex, contentEndIndex } = bounds
    // With bounds 2 and 6, positions 3, 4 and 5 stay and become 0, 1 and 2. Later bounds refer to
    // this shortened list.
    const isKept = (position: number) => position > contentStatIndex && position < contentEndIndex
    const removed = state.content.filter((_, position) => !isKept(position))
    state.content = state.content.filter((_, position) => isKept(position))
    for (const { id } of removed) {
      delete state.contentIndex[id]
      delete state.alignmentIndexMap[id]
      delete state.alignment[id]
      delete state.audioLinks[id]
    }
    // Relies on the loop above, which has already deleted the removed ids from the map.
    state.alignmentIndex = state.alignmentIndex.filter(({ id }) => id in state.alignmentIndexMap)
    state.dataState = BookDataStates.COMPACT
  },

  cleanAudioState(state: BookState): void {
    Object.assign(state, createAudioState())
  },
  setAlignmentIndex(
    state: BookState,
    payload: { rawAlignmentIndex: AlignmentIndexFile; paraRange?: ParagraphRange | null },
  ): void {
    state.alignmentIndex = buildAlignmentIndex(payload.rawAlignmentIndex, payload.paraRange)
    // Built from the finished list rather than the raw file, so that both cover the same
    // paragraphs. `compactStoreData` depends on this when it filters the list by the map.
    state.alignmentIndexMap = createLookup(state.alignmentIndex.map((entry) => [entry.id, entry]))
  },
  /** Despite the name, replaces all audio links. */
  addPublicationAudioLinks(state: BookState, { audioLinks }: { audioLinks: Record<string, string> }): void {
    state.audioLinks = createLookup(Object.entries(audioLinks))
  },
  setPauseMap(state: BookState, { pauseMap }: { pauseMap: PauseMap }): void {
    state.pauseMap = createLookup(Object.entries(pauseMap))
  },
  addPublicationAlignmentFromChunk(
    state: BookState,
    { alignmentChunk }: { alignmentChunk: ArrayBuffer },
  ): void {
    for (const [paraId, words] of Object.entries(parseRawIndex(alignmentChunk))) {
      // Adds to the paragraphs loaded before and replaces those with the same id. To change a list
      // of words later, assign a new one, since Vue does not see changes inside it.
      state.alignment[paraId] = markRaw(words)
    }
  },

  setSearchNavigation(
    state: BookState,
    payload: { bookId: string; searchNavigation?: Partial<SearchNavigationState> },
  ): void {
    // `bookId` comes last, so it overrides one in `searchNavigation`. Omitted fields get their
    // defaults, not their previous values.
    state.searchNavigation = createSearchNavigation({ ...payload.searchNavigation, bookId: payload.bookId })
  },
  updateSearchNavigation(
    state: BookState,
    { searchNavigation }: { searchNavigation: Pick<SearchNavigationState, 'docId' | 'navigateIndex'> },
  ): void {
    // Both fields describe the same opened result, so they change together. The list of results
    // and the query stay.
    state.searchNavigation.docId = searchNavigation.docId
    state.searchNavigation.navigateIndex = searchNavigation.navigateIndex
  },
  resetSearchNavigation(state: BookState): void {
    state.searchNavigation = createSearchNavigation()
  },
}
