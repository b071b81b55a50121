import { beforeEach, expect, test } from 'vitest'
import { AssessmentStore } from '@/assessment/AssessmentStore'
import { AssetsManager } from '@/assets/AssetsManager'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RunningStore } from '@/core/readerStore'
import { BookRecord } from '@/library/records/BookRecord'
import { ProgressStore } from '@/progress/ProgressStore'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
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
): RunningStore =>
  createStoreForTest({
    AssessmentStore,
    BookStore,
    CompilationsStore,
    OpenParameterStore,
    PlaybackStore,
    ProgressStore,
    PublicationStore,
    ContextStore: {
      getters: { isOnline: () => true, isDevice: () => false, isDeviceBrowser: () => false },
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
})

test('a book that opens again is read as it was published last', async () => {
  const store = openStore(() => true)
  for (const opening of ['first', 'second']) {
    await prepareReaderOpen(store, { slug })
    await store.dispatch('PublicationStore/initPublicationContent', { publicationId: slug })
    const requests = await server.call('takeRequests')
    const maps = requests.filter(({ address }) => address.includes(`${slug}/publication.json`))
    expect(maps, opening).toHaveLength(1)
  }
})
