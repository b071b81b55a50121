import { chunk } from 'es-toolkit'
import { AssetsManager } from '@/assets/AssetsManager'
import type { ByteRange } from '@/assets/PublicationFiles'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { RestClient } from '@/data/RestClient'
import { type BookSeo, type BookSeoResponse, createBookSeo } from '@/library/records/BookSeo'
import { createMeta } from '@/library/records/createMeta'
import type { BookMeta } from '@/library/records/PublicationMeta'
import type { BookState } from '@/reader/publication/book/BookState'
import { findEntryAtPosition } from '@/reader/publication/book/findNearestEntry'
import { groupUnloadedParagraphs, getByteRange } from '@/reader/publication/book/groupUnloadedParagraphs'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'
import { type ContentRequest, ContentRequestFactory } from '@/reader/publication/ContentRequest'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import type { SearchNavigationState } from '@/reader/publication/SearchNavigationState'

type Store = ActionStore<BookState>
type IsLatest = () => boolean

const MAX_PARAGRAPHS_PER_TASK = 100

const logger = getLogger('BookStore')

/** Returns a function that checks whether no newer load of this kind has begun since this call. */
function createLatestCheck(store: Store, kind: keyof BookState['latestLoads']): IsLatest {
  const load = store.state.latestLoads[kind]
  return () => store.state.latestLoads[kind] === load
}

/** Begins a load. The results of earlier loads of this kind are then no longer stored. */
function beginLoad(store: Store, kind: keyof BookState['latestLoads']): IsLatest {
  store.commit('BookStore/beginLoad', kind)
  return createLatestCheck(store, kind)
}

/** Saves the data of the study guide on the server, which expects it in a GET request. */
const sendStudyGuide = (data: object) =>
  RestClient.restRequest('GET', 'Publications', 'savestudyguide', { publicationData: JSON.stringify(data) })

/** Calls `read`, unless the range is empty. Servers respond to an empty range with the whole file or an error. */
const readUnlessEmpty = async (
  { start, end }: ByteRange,
  read: () => Promise<ArrayBuffer>,
): Promise<ArrayBuffer> => (start < end ? read() : new ArrayBuffer(0))

/**
 * Loads the text of consecutive paragraphs. Preparing many paragraphs takes a long time, so this function pauses
 * regularly to let the browser react to the user.
 */
async function loadText(store: Store, bookId: string, contentRange: ContentIndexEntry[]): Promise<void> {
  const isLatest = createLatestCheck(store, 'content')
  const range = getByteRange(contentRange)
  const bytes = await readUnlessEmpty(range, () => AssetsManager.bookContentByChunk(bookId, range))
  for (const part of chunk(contentRange, MAX_PARAGRAPHS_PER_TASK)) {
    if (part[0] !== contentRange[0]) await PromiseUtils.wait(0)
    if (!isLatest()) return
    const { start, end } = getByteRange(part)
    const contentChunk = bytes.slice(start - range.start, end - range.start)
    store.commit('BookStore/addPublicationContentFromChunk', { bookId, contentRange: part, contentChunk })
  }
}

async function loadAlignmentIndex(store: Store, publicationId: string, isLatest: IsLatest): Promise<void> {
  try {
    const rawAlignmentIndex = await AssetsManager.readAlignmentIndex(publicationId)
    const paraRange = store.getters['OpenParameterStore/getParagraphRange']
    if (isLatest()) store.commit('BookStore/setAlignmentIndex', { rawAlignmentIndex, paraRange })
  } catch (error) {
    logger.error(`Get error on load alignment error: ${error}`)
  }
}

/**
 * Loads the stored names of the audio files. Their URLs are not created here, because that would open all audio files
 * of a downloaded book. If one file is missing, no names are stored. Otherwise the narration would stop in the middle
 * of the book.
 */
async function loadAudioLinks(store: Store, publicationId: string, isLatest: IsLatest): Promise<void> {
  try {
    const links = await Promise.all(
      store.state.alignmentIndex.map(async ({ id }) => {
        const name = await AssetsManager.getRealFileName(publicationId, `${id}.m4a`)
        if (!name) throw new Error(`${id} has no audio file`)
        return [id, name]
      }),
    )
    if (isLatest())
      store.commit('BookStore/addPublicationAudioLinks', { audioLinks: Object.fromEntries(links) })
  } catch (error) {
    logger.warn(`No audio links for ${publicationId}: ${error}`)
  }
}

async function loadPauseMap(store: Store, publicationId: string, isLatest: IsLatest): Promise<void> {
  const pauseMap = await AssetsManager.readerPauseMapFile(publicationId).catch(
    (error: Error & { type?: string }) => {
      if (error.type === ErrorTypes.EMPTY_FILE_SOURCE) logger.warn(error)
      else logger.error(`Get error on load pause map error: ${error}`)
      return {}
    },
  )
  if (isLatest()) store.commit('BookStore/setPauseMap', { pauseMap })
}

/**
 * Actions of `BookStore`. The reader dispatches most of them through `PublicationStore`. `PublicationTypeStore`
 * explains those that compilations have, too.
 */
export const bookActions = {
  async destroyPublicationState(store: Store, keptFields: string[]): Promise<void> {
    store.commit('BookStore/reinitBookItem', keptFields)
  },

  async readMeta(store: Store, publicationId: string): Promise<BookMeta | null> {
    const isLatest = beginLoad(store, 'meta')
    // If the metadata of the open book is loaded again, the old metadata stays in the meantime. The book header needs
    // it.
    if (store.state.meta?.id !== publicationId) store.commit('BookStore/cleanMetaState', publicationId)
    const meta = await AssetsManager.readBookMetaFile(publicationId)
    if (!isLatest()) return createMeta(meta)
    store.commit('BookStore/setMetaById', { bookId: publicationId, meta })
    return store.getters['BookStore/getMeta']()
  },
  /** Does nothing: only the metadata of compilations can be saved. */
  async saveMetaData(_store: Store, _data: unknown): Promise<void> {},

  /** Loads the texts about the book: its introduction, the author and frequent questions. */
  async fetchBookSeo(store: Store, publicationId: string): Promise<BookSeo | null> {
    if (!publicationId) return null
    const isLatest = beginLoad(store, 'seo')
    try {
      const { data } = await RestClient.restRequest<BookSeoResponse | null>(
        'GET',
        'BooksSeo',
        'getBookById',
        {
          id: publicationId,
        },
      )
      const hasTexts = data && (data.briefIntroduction || data.aboutAuthor || data.FAQ?.length)
      if (!hasTexts) return null
      if (isLatest()) store.commit('BookStore/setBookSeo', data)
      return createBookSeo(data)
    } catch (error) {
      logger.warn(`Error while getting book SEO: ${error}`)
      return null
    }
  },

  /** Loads the list of paragraphs. `getContentByContentRequest` loads their text. */
  async initPublicationContent(store: Store, { publicationId }: { publicationId: string }): Promise<void> {
    const isLatest = beginLoad(store, 'content')
    store.commit('BookStore/cleanContentState')
    const contentIndex = await AssetsManager.readContentIndexes(publicationId)
    if (!isLatest()) return
    const paraRange = store.getters['OpenParameterStore/getParagraphRange']
    store.commit('BookStore/setPublicationContentIndexById', { publicationId, contentIndex, paraRange })
  },

  /** Loads the text of the paragraphs around `paraId`, except for those that are already loaded. */
  async getContentByContentRequest(store: Store, request: ContentRequest): Promise<void> {
    const { bookId, paraId, directionRange } = request
    const { content, contentIndex } = store.state
    const entry = findEntryAtPosition(content, contentIndex, paraId)
    if (!entry) return
    const position = content.findIndex(({ id }) => id === entry.id)
    const from = Math.max(position + directionRange.from, 0)
    const to = Math.max(position + directionRange.to, 0)
    const groups = groupUnloadedParagraphs(content.slice(from, to))
    await Promise.all(groups.map((paragraphs) => loadText(store, bookId, paragraphs)))
  },

  /** Loads the text of a paragraph and of the one before it, unless the paragraph itself is already loaded. */
  async getContentByParagraphId(
    store: Store,
    { bookId, paraId }: { bookId: string; paraId: string },
  ): Promise<true> {
    if (store.state.contentIndex[paraId]?.paragraph === undefined) {
      const request = ContentRequestFactory.topBottomContentRequest(bookId, paraId, 1, true)
      await store.dispatch('BookStore/getContentByContentRequest', request)
    }
    return true
  },

  async getImagePathByBookId(
    _store: Store,
    {
      publicationId,
      src,
      assetType = AssetTypes.IMAGE,
    }: { publicationId: string; src: string; assetType?: AssetType },
  ): Promise<string> {
    await AssetsManager.initBookAssets(publicationId)
    return AssetsManager.getFileSourcePath(publicationId, src, assetType)
  },

  async compactStore(
    store: Store,
    bounds: { contentStatIndex: number; contentEndIndex: number },
  ): Promise<void> {
    store.commit('BookStore/compactStoreData', bounds)
  },

  async initPublicationAudio(store: Store, { publicationId }: { publicationId: string }): Promise<void> {
    const isLatest = beginLoad(store, 'audio')
    store.commit('BookStore/cleanAudioState')
    await AssetsManager.initBookAssets(publicationId)
    if (!isLatest()) return
    const pauseMapLoad = loadPauseMap(store, publicationId, isLatest)
    await loadAlignmentIndex(store, publicationId, isLatest)
    if (isLatest()) await loadAudioLinks(store, publicationId, isLatest)
    await pauseMapLoad
  },

  /** Loads the word times of the narrated paragraphs around `paraId`. */
  async getBookAlignmentByContentRequest(
    store: Store,
    { bookId, paraId, directionRange: { from, to } }: ContentRequest,
  ): Promise<Readonly<Record<string, ParagraphAlignment>>> {
    const isLatest = createLatestCheck(store, 'audio')
    const { alignmentIndex } = store.state
    const position = alignmentIndex.findIndex(({ id }) => id === paraId)
    if (position < 0) throw new Error(`Paragraph ${paraId} of book ${bookId} is not narrated`)
    // Unlike in requests for text, the paragraph at `to` is included.
    const entries = alignmentIndex.slice(Math.max(position + from, 0), Math.max(position + to + 1, 0))
    const range = getByteRange(entries)
    const alignmentChunk = await readUnlessEmpty(range, () =>
      AssetsManager.bookAlignmentByChunk(bookId, range),
    )
    if (alignmentChunk.byteLength < range.end - range.start) {
      const error = new Error(`Word times of book ${bookId} end before [${range.start},${range.end}]`)
      throw Object.assign(error, { type: ErrorTypes.EMPTY_DATA })
    }
    if (isLatest()) store.commit('BookStore/addPublicationAlignmentFromChunk', { alignmentChunk })
    return store.state.alignment
  },

  async getAudioSourceLink(
    store: Store,
    { publicationId, paraId }: { publicationId: string; paraId: string },
  ): Promise<string> {
    const { getters } = store
    // iOS 15.4 and Safari 15.4 cannot play blob URLs.
    if (getters['ContextStore/isIos15_4'] || getters['ContextStore/isSafariVersion15_4']) {
      return AssetsManager.getAudioSourcePath(publicationId, paraId)
    }
    return URL.createObjectURL(await AssetsManager.readAudioFile(publicationId, paraId))
  },

  async initSearchNavigation(
    store: Store,
    payload: { bookId: string; searchNavigation: Partial<SearchNavigationState> },
  ): Promise<void> {
    store.commit('BookStore/setSearchNavigation', payload)
  },
  async updateSearchNavigation(
    store: Store,
    payload: { searchNavigation: Pick<SearchNavigationState, 'docId' | 'navigateIndex'> },
  ): Promise<void> {
    store.commit('BookStore/updateSearchNavigation', payload)
  },
  async resetSearchNavigation(store: Store): Promise<void> {
    store.commit('BookStore/resetSearchNavigation')
  },

  async saveStudyGuide(_store: Store, data: object): Promise<void> {
    await sendStudyGuide(data)
  },
  /** Like `saveStudyGuide`, but also shows the changes. */
  async changeStudyGuideData(store: Store, data: Partial<BookMeta>): Promise<void> {
    store.commit('BookStore/changeStudyGuide', data)
    await sendStudyGuide(data)
  },
}
