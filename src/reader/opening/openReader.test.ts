import { expect, test } from 'vitest'
import { AssessmentStore } from '@/assessment/AssessmentStore'
import { AssetsManager } from '@/assets/AssetsManager'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { createTestStore } from '@/core/createTestStore'
import { BookRecord } from '@/library/records/BookRecord'
import { ProgressStore } from '@/progress/ProgressStore'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { prepareReaderOpen } from '@/reader/opening/openReader'
import { BookStore } from '@/reader/publication/BookStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { testServer } from '../../../sample/server/testing/testServer'

test('a book that opens again is read as it was published last', async () => {
  const server = testServer()
  await server.freshServer()
  const slug = 'the-tall-chair'
  await AssetsManager.init({
    downloadUrl: `${location.origin}/server/`,
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
  })
  const store = createTestStore({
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
        getPublicationBySlugWithFallbackById: () => (id: string) => new BookRecord({ id, slug: id }),
      },
      actions: { initStateByPublicationTypes: async () => {} },
    },
    ReadingSettingsStore: { actions: { initDefaultPublicationSettings: async () => {} } },
  })
  for (const opening of ['first', 'second']) {
    await prepareReaderOpen(store, { slug })
    await store.dispatch('PublicationStore/initPublicationContent', { publicationId: slug })
    const requests = await server.call('takeRequests')
    const maps = requests.filter(({ address }) => address.includes(`${slug}/publication.json`))
    expect(maps, opening).toHaveLength(1)
  }
})
