import { beforeEach, expect, test } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { RestClient } from '@/data/RestClient'
import { BookRecord } from '@/library/records/BookRecord'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { ProgressStore } from '@/progress/ProgressStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { BookStore } from '@/reader/publication/BookStore'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { PointLocatorUtils } from '@/reader/text/PointLocatorUtils'
import { getTestServer } from '../../../sample/server/testing/getTestServer'

const server = getTestServer()
let store: RootStore

beforeEach(async () => {
  await server.startNewBackEnd()
  const serverUrl = `${location.origin}/server/`
  RestClient.init({ serverUrl, parameters: BuiltInConfiguration })
  await AssetsManager.init({ downloadUrl: serverUrl, assetStretagy: AssetStrategy.OFFLINE_SOURCE })
  await FilesHandling.removeAll(AssetSources.FS)
  store = createStoreForTest({
    BookStore,
    OpenParameterStore,
    ProgressStore,
    PublicationStore,
    ContextStore: { getters: { isDevice: () => false, isDeviceBrowser: () => false } },
    LibraryStore: {
      getters: {
        getPublicationBySlugWithFallbackById: () => (id: string) => new BookRecord({ id, slug: id }),
      },
    },
  })
  await store.dispatch('OpenParameterStore/destroyOpenParams')
})

async function openBook(publicationId: string): Promise<void> {
  await store.dispatch('OpenParameterStore/buildOpenParameters', { slug: publicationId })
  await Promise.all([
    store.dispatch('PublicationStore/readMeta', publicationId),
    store.dispatch('PublicationStore/initPublicationContent', { publicationId }),
    store.dispatch('PublicationStore/initPublicationAudio', { publicationId }),
  ])
}

const loadAround = (bookId: string, paraId: string) =>
  Promise.all([
    store.dispatch(
      'PublicationStore/getContentByContentRequest',
      ContentRequestFactory.topBottomContentRequest(bookId, paraId, 5, true),
    ),
    store.dispatch(
      'PublicationStore/getBookAlignmentByContentRequest',
      ContentRequestFactory.topBottomContentRequest(bookId, paraId, 3, false),
    ),
  ])

test('a narrated word that is found by its time is also found by its position on the page', async () => {
  const bookId = 'the-tall-chair'
  await openBook(bookId)
  const { id: paraId = '' } = store.getters['BookStore/getMeta']()?.toc?.at(-1) ?? {}
  await loadAround(bookId, paraId)

  const items = store.getters['PublicationStore/getParagraphItems'].filter(({ hasContent }) => hasContent)
  expect(items).toHaveLength(10)
  document.body.innerHTML = `<div class="book-scroll-block scroll">${items.map(({ paragraph }) => paragraph).join('')}</div>`
  const scrollBlock = document.body.firstElementChild!
  const paragraphs = [...scrollBlock.querySelectorAll('[data-before]')]
  paragraphs.forEach(ContentDecorator.wrapWords)

  const time = store.getters['PublicationStore/getStartParaTime'](bookId, paraId) ?? NaN
  const word = store.getters['PublicationStore/getLocatorByTime'](bookId, paraId, time) ?? ''
  const locator = deserialize(word)
  if (!(locator instanceof InTextRangeLocator)) throw new Error(`${word} is not a word`)
  const { left, top, width, height } = PointLocatorUtils.calcLocatorRectangle(
    locator.startLocator,
    scrollBlock,
  )!
  const position = PointLocatorUtils.findLogicalPositionByPoint(
    left + width / 2,
    top + height / 2,
    paragraphs,
    scrollBlock,
  )
  expect(PointLocatorUtils.convertPositionToRangeLocator(position, paragraphs).serialize()).toBe(word)
})

test('files of the previous book that arrive late do not change the open book', async () => {
  // The browser caches the files that it has read, so no other test may open the delayed book.
  const [closedId, openId] = ['the-night-baker', 'the-tall-chair']
  await Promise.all([closedId, openId].map((id) => AssetsManager.initBookAssets(id)))
  await server.call('intercept', { url: closedId, hold: true })
  const delayedLoads = Promise.all([
    openBook(closedId),
    store.dispatch('PublicationStore/beginReading', closedId),
  ])
  await openBook(openId)
  const { id: paraId = '' } = store.getters['PublicationStore/getParagraphItems'][0] ?? {}
  await loadAround(openId, paraId)
  const serializeParagraphs = () => JSON.stringify(store.getters['PublicationStore/getParagraphItems'])
  const [content, links] = [serializeParagraphs(), store.getters['PublicationStore/getAudioLinks']()]

  await server.call('stopIntercepting')
  await delayedLoads
  expect(store.getters['PublicationStore/getMeta']()?.id).toBe(openId)
  expect(serializeParagraphs()).toBe(content)
  expect(store.getters['PublicationStore/getAudioLinks']()).toEqual(links)
  expect(Object.keys(store.getters['BookStore/getAlignment'])).toContain(paraId)
})

test('after a failure while offline, the metadata is read successfully when the device is online again', async () => {
  // The browser caches the files that it has read, so no other test may open this book.
  const bookId = 'half-a-map'
  await AssetsManager.initBookAssets(bookId)
  await server.call('setReachable', { isReachable: false })
  const readMeta = () => store.dispatch('PublicationStore/readMeta', bookId)
  await expect(readMeta()).rejects.toMatchObject({ type: ErrorTypes.NETWORK_ERROR })
  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
  expect((await readMeta())?.id).toBe(bookId)
})

test('fetchBookSeo stores the texts about a book, or returns null if it has none', async () => {
  expect(await store.dispatch('BookStore/fetchBookSeo', 'the-night-baker')).toBeNull()
  expect(await store.dispatch('BookStore/fetchBookSeo', 'the-tall-chair')).toMatchObject({
    FAQ: [{ question: expect.any(String) }, { question: expect.any(String) }],
  })
  expect(store.getters['PublicationStore/getBookSeo']?.briefIntroduction).not.toBe('')
})
