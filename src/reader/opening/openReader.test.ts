import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { AssessmentStore } from '@/assessment/AssessmentStore'
import { AssetsManager } from '@/assets/AssetsManager'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { BookRecord } from '@/library/records/BookRecord'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { ProgressStore } from '@/progress/ProgressStore'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { prefetchPublicationOfRoute } from '@/reader/opening/prefetchPublication'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { prepareReaderOpen } from '@/reader/opening/openReader'
import { BookStore } from '@/reader/publication/BookStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { getTestServer } from '../../../sample/server/testing/getTestServer'

const server = getTestServer()
const slug = 'the-tall-chair'

beforeEach(async () => {
  await server.startNewBackEnd()
  await AssetsManager.init({
    downloadUrl: `${location.origin}/server/`,
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
  })
})

const createStore = (
  isListed: () => boolean,
  load: (forceRemote: boolean) => void = () => undefined,
  appState = '',
): RootStore =>
  createStoreForTest({
    AssessmentStore,
    BookStore,
    CompilationsStore,
    OpenParameterStore,
    PlaybackStore,
    ProgressStore,
    PublicationStore,
    ContextStore: {
      getters: {
        appState: () => appState,
        isOnline: () => true,
        isDevice: () => false,
        isDeviceBrowser: () => false,
      },
      mutations: { setIsPresentPublicationMounted: () => {} },
    },
    LibraryStore: {
      getters: {
        getPublicationBySlugWithFallbackById: () => (id: string) =>
          isListed() ? new BookRecord({ id, slug: id }) : null,
      },
      actions: {
        initStateByPublicationTypes: async (_store, { forceRemote = false }) => {
          load(forceRemote)
          return null
        },
      },
    },
    ReadingSettingsStore: { actions: { initDefaultPublicationSettings: async () => {} } },
  })

test('a linked book opens even if it is newer than the catalogue on the device', async () => {
  let isListed = false
  const store = createStore(
    () => isListed,
    (forceRemote) => (isListed ||= forceRemote),
  )
  expect((await prepareReaderOpen(store, { slug })).parameters?.publicationId).toBe(slug)
  // Otherwise the requests for its files would continue in the next test.
  await store.dispatch('PublicationStore/finishReading', { publicationId: slug })
})

const click = (store: RootStore, clickedSlug: string) =>
  prefetchPublicationOfRoute(store, { params: { slug: clickedSlug } })

async function countFileMapRequests(): Promise<number> {
  const requests = await server.call('consumeRequests')
  return requests.filter(({ url }) => url.includes(`${slug}/publication.json`)).length
}

test('each time a book is opened, the newest list of its files is loaded', async () => {
  const store = createStore(() => true)
  for (const opening of ['first', 'second']) {
    await prepareReaderOpen(store, { slug })
    await store.dispatch('PublicationStore/finishReading', { publicationId: slug })
    expect(await countFileMapRequests(), opening).toBe(1)
  }
})

test('a click requests the files of a book only once, even directly after a click on another book', async () => {
  const store = createStore(() => true)
  const otherSlug = 'the-night-baker'
  click(store, otherSlug)
  click(store, slug)
  await expect.poll(countFileMapRequests).toBe(1)
  for (const opened of [otherSlug, slug]) await prepareReaderOpen(store, { slug: opened })
  await store.dispatch('PublicationStore/finishReading', { publicationId: slug })
  expect(await countFileMapRequests()).toBe(0)
  expect(store.getters['PublicationStore/getMeta']()?.id).toBe(slug)
})

test.each([
  ['before the first page has opened', '', 1],
  ['when the user has already opened the library', 'library', 0],
])(
  'the files of a linked book are only requested if the user is still waiting for it (the catalogue arrives %s)',
  (_title, appState, count) => {
    const prefetchFirstFiles = vi.spyOn(AssetsManager, 'prefetchFirstFiles').mockResolvedValue()
    const isListed = ref(false)
    click(
      createStore(() => isListed.value, undefined, appState),
      slug,
    )
    expect(prefetchFirstFiles).not.toHaveBeenCalled()
    isListed.value = true
    expect(prefetchFirstFiles).toHaveBeenCalledTimes(count)
    prefetchFirstFiles.mockRestore()
  },
)

test('finishReading loads the metadata of a book again if the first attempt has failed', async () => {
  const store = createStore(() => true)
  const readMeta = vi.spyOn(AssetsManager, 'readBookMetaFile').mockRejectedValueOnce(new Error('lost'))
  await prepareReaderOpen(store, { slug })
  await store.dispatch('PublicationStore/finishReading', { publicationId: slug })
  readMeta.mockRestore()
  expect(store.getters['PublicationStore/getMeta']()?.id).toBe(slug)
})

test('a book whose files could not be loaded opens at the next click', async () => {
  const store = createStore(() => true)
  const open = async () => {
    click(store, unopenedSlug)
    await prepareReaderOpen(store, { slug: unopenedSlug })
    await store.dispatch('PublicationStore/finishReading', { publicationId: unopenedSlug })
  }
  // The browser has cached the files of the other books.
  const unopenedSlug = 'a-handful-of-sand'
  await server.call('intercept', { url: `/files/${unopenedSlug}/`, response: { status: 500 } })
  await expect(open()).rejects.toThrow()
  await server.call('stopIntercepting')
  OnlineStatusMonitor.setOnline()
  await open()
  expect(store.getters['PublicationStore/getParagraphItems'][0]?.paragraph).toContain('para_1')
})
