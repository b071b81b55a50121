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
import { testServer } from '../../../sample/server/testing/testServer'

const server = testServer()
const slug = 'the-tall-chair'

beforeEach(async () => {
  await server.freshServer()
  await AssetsManager.init({
    downloadUrl: `${location.origin}/server/`,
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
  })
})

const openStore = (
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

test('a link to a book that is newer than the catalogue on the device opens it', async () => {
  let isListed = false
  const store = openStore(
    () => isListed,
    (forceRemote) => (isListed ||= forceRemote),
  )
  expect((await prepareReaderOpen(store, { slug })).parameters?.publicationId).toBe(slug)
  // Its files would still be asked for in the next test.
  await store.dispatch('PublicationStore/finishReading', { publicationId: slug })
})

const press = (store: RootStore, pressed: string) =>
  prefetchPublicationOfRoute(store, { params: { slug: pressed } })

async function countMaps(): Promise<number> {
  const requests = await server.call('takeRequests')
  return requests.filter(({ address }) => address.includes(`${slug}/publication.json`)).length
}

test('a book that opens again is read as it was published last', async () => {
  const store = openStore(() => true)
  for (const opening of ['first', 'second']) {
    await prepareReaderOpen(store, { slug })
    await store.dispatch('PublicationStore/finishReading', { publicationId: slug })
    expect(await countMaps(), opening).toBe(1)
  }
})

test('a book is asked for once, at the press, also when another was pressed just before', async () => {
  const store = openStore(() => true)
  const other = 'the-night-baker'
  press(store, other)
  press(store, slug)
  await expect.poll(countMaps).toBe(1)
  for (const opened of [other, slug]) await prepareReaderOpen(store, { slug: opened })
  await store.dispatch('PublicationStore/finishReading', { publicationId: slug })
  expect(await countMaps()).toBe(0)
  expect(store.getters['PublicationStore/getMeta']()?.id).toBe(slug)
})

test.each([
  ['', 1],
  ['library', 0],
])('a linked book is asked for once the catalogue names it, on the page "%s" %i times', (appState, times) => {
  const prefetchFirstFiles = vi.spyOn(AssetsManager, 'prefetchFirstFiles').mockResolvedValue()
  const isListed = ref(false)
  press(
    openStore(() => isListed.value, undefined, appState),
    slug,
  )
  expect(prefetchFirstFiles).not.toHaveBeenCalled()
  isListed.value = true
  expect(prefetchFirstFiles).toHaveBeenCalledTimes(times)
  prefetchFirstFiles.mockRestore()
})

test('a book whose meta alone was lost has it before its text is shown', async () => {
  const store = openStore(() => true)
  const readMeta = vi.spyOn(AssetsManager, 'readBookMetaFile').mockRejectedValueOnce(new Error('lost'))
  await prepareReaderOpen(store, { slug })
  await store.dispatch('PublicationStore/finishReading', { publicationId: slug })
  readMeta.mockRestore()
  expect(store.getters['PublicationStore/getMeta']()?.id).toBe(slug)
})

test('a book whose files have failed says so, and opens at the next press', async () => {
  const store = openStore(() => true)
  const open = async () => {
    press(store, unread)
    await prepareReaderOpen(store, { slug: unread })
    await store.dispatch('PublicationStore/finishReading', { publicationId: unread })
  }
  // The browser has copies of the files that it has read.
  const unread = 'a-handful-of-sand'
  await server.call('interfere', { address: `/files/${unread}/`, answer: { status: 500 } })
  await expect(open()).rejects.toThrow()
  await server.call('takeBack', {})
  OnlineStatusMonitor.setOnline()
  await open()
  expect(store.getters['PublicationStore/getParagraphItems'][0]?.paragraph).toContain('para_1')
})
