import { AssetsManager } from '@/assets/AssetsManager'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { createStoreForTest } from '@/core/createStoreForTest'
import { parseRawIndex } from '@/core/utilities/parseRawIndex'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { BookStore } from '@/reader/publication/BookStore'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { getTestServer } from '../../sample/server/testing/getTestServer'
import { getFastestTime } from '../support/getFastestTime'

const LOOK_UPS = 10_000
const PARAGRAPHS_TO_LOAD = 120

const server = getTestServer()
const store = createStoreForTest({ BookStore, OpenParameterStore, PublicationStore })

/** Opens the book at a paragraph, and returns the number of paragraphs whose text was loaded. */
async function countLoadedParagraphs(publicationId: string, paraId: string): Promise<number> {
  await store.dispatch('BookStore/initPublicationContent', { publicationId })
  const request = ContentRequestFactory.topBottomContentRequest(
    publicationId,
    paraId,
    PARAGRAPHS_TO_LOAD,
    true,
  )
  await store.dispatch('BookStore/getContentByContentRequest', request)
  return store.getters['BookStore/getParagraphItems'].filter(({ hasContent }) => hasContent).length
}

/** Loads all word times of a book and returns them as they are stored. */
async function loadWordTimes(publicationId: string): Promise<ArrayBuffer> {
  await store.dispatch('BookStore/initPublicationAudio', { publicationId })
  const lastRange =
    store.getters['BookStore/getAlignmentIndexMap'][
      Object.keys(store.getters['BookStore/getAudioLinks']()).at(-1) ?? ''
    ]
  const wordTimes = await AssetsManager.bookAlignmentByChunk(publicationId, {
    start: 0,
    end: (lastRange?.start ?? 0) + (lastRange?.offset ?? 0),
  })
  store.commit('BookStore/addPublicationAlignmentFromChunk', { alignmentChunk: wordTimes })
  return wordTimes
}

/** Finds the spoken word for 10,000 times, which are spread over the whole book. Returns how long that takes, in ms. */
function measureWordLookups(publicationId: string): Promise<number> {
  const alignment = Object.entries(store.getters['BookStore/getAlignment'])
  const getLocatorByTime = store.getters['PublicationStore/getLocatorByTime']
  return getFastestTime(() => {
    for (let index = 0; index < LOOK_UPS; index += 1) {
      const [paraId = '', [times] = [[]]] = alignment[index % alignment.length] ?? []
      const duration = times.at(-1)?.[1] ?? 0
      // Each search uses another time in the paragraph's audio.
      getLocatorByTime(publicationId, paraId, (duration * (index % 97)) / 97)
    }
  })
}

/**
 * Runs in the page. Measures how much of a long book is loaded when it opens, whether it opens as fast at chapter 30 as
 * at chapter 1, and whether spoken words are found as fast as in a short story.
 */
export async function measureBook() {
  await server.startNewBackEnd()
  await AssetsManager.init({
    downloadUrl: `${location.origin}/server/`,
    assetStretagy: AssetStrategy.REMOTE_SOURCE,
  })
  const book = await server.call('addBook', { words: 100_000, chapters: 40 })
  const story = await server.call('addBook', { words: 2_000, chapters: 1 })

  await server.call('consumeRequests')
  const meta = await AssetsManager.readBookMetaFile(book)
  const [firstChapter = '', thirtiethChapter = ''] = [meta.toc?.[0]?.id, meta.toc?.[29]?.id]
  await AssetsManager.destroyPublicationAssetState(book)
  await server.call('consumeRequests')
  const paragraphs = await countLoadedParagraphs(book, thirtiethChapter)
  const requests = (await server.call('consumeRequests')).map(({ url }) => url)
  const items = store.getters['BookStore/getParagraphItems']
  const getSize = (entries: typeof items) => entries.reduce((sum, { offset }) => sum + offset, 0)
  const loadedShare = getSize(items.filter(({ hasContent }) => hasContent)) / getSize(items)

  const timeAtThirtieth =
    (await getFastestTime(() => countLoadedParagraphs(book, thirtiethChapter))) / paragraphs
  const timeAtFirst =
    (await getFastestTime(() => countLoadedParagraphs(book, firstChapter))) /
    (await countLoadedParagraphs(book, firstChapter))

  await loadWordTimes(story)
  const storyLookUps = await measureWordLookups(story)
  const wordTimes = await loadWordTimes(book)
  const bookLookUps = await measureWordLookups(book)
  const json = JSON.stringify(parseRawIndex(wordTimes))

  return {
    paragraphs,
    requests,
    loadedShare,
    openingRatio: timeAtThirtieth / timeAtFirst,
    lookUpRatio: bookLookUps / storyLookUps,
    wordTimesSize: wordTimes.byteLength,
    parsingRatio:
      (await getFastestTime(() => parseRawIndex(wordTimes))) / (await getFastestTime(() => JSON.parse(json))),
  }
}
