import { testServer, type TestServer } from '../../../sample/server/testing/testServer'
import { AssetsManager } from '@/assets/AssetsManager'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import type { RunningStore } from '@/core/store'
import { createTestStore } from '@/core/testStore'
import { RestClient } from '@/data/RestClient'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { BookRecord } from '@/library/records/BookRecord'
import { MaterialsStore } from '@/materials/MaterialsStore'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { ProgressStore } from '@/progress/ProgressStore'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { BookStore } from '@/reader/publication/BookStore'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { OpenParameterStore } from '@/reader/publication/OpenParameterStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { ReadingSettingsStore } from '@/reader/publication/ReadingSettingsStore'
import { ContextStore } from '@/start/ContextStore'

interface NarratedBook {
  server: TestServer
  store: RunningStore
  bookId: string
  /** Of all paragraphs, in order. */
  markup: string[]
}

/** A short generated book, open and its text read; its narration is left to the player. Tests only. */
export async function openNarratedBook({ words = 12, chapters = 2, pace = 600 } = {}): Promise<NarratedBook> {
  const server = testServer()
  await server.freshServer()
  OnlineStatusMonitor.setOnline()
  const serverUrl = `${location.origin}/server/`
  RestClient.init({ serverUrl, parameters: BuiltInConfiguration })
  await AssetsManager.init({ downloadUrl: serverUrl, assetStretagy: AssetStrategy.REMOTE_SOURCE })
  const bookId = await server.call('addBook', { words, chapters, pace })
  const store = createTestStore({
    BookStore,
    CompilationsStore,
    ContextStore,
    ManagePopupStore,
    MaterialsStore,
    MediaDetectorStore,
    OpenParameterStore,
    PlaybackStore,
    ProgressStore,
    PublicationStore,
    ReadingSettingsStore,
    LibraryStore: {
      getters: {
        getPublicationById: () => () => null,
        getPublicationBySlugWithFallbackById: () => (id: string) => new BookRecord({ id, slug: id }),
      },
    },
  })
  await store.dispatch('OpenParameterStore/destroyOpenParams')
  await store.dispatch('OpenParameterStore/buildOpenParameters', { slug: bookId })
  await store.dispatch('PublicationStore/readMeta', bookId)
  await store.dispatch('PublicationStore/initPublicationContent', { publicationId: bookId })
  const paraId = store.getters['PublicationStore/getFirstContentParagraph']()
  await store.dispatch(
    'PublicationStore/getContentByContentRequest',
    ContentRequestFactory.topBottomContentRequest(bookId, paraId, 100, true),
  )
  const markup = store.getters['PublicationStore/getParagraphItems'].map(({ paragraph }) => paragraph ?? '')
  return { server, store, bookId, markup }
}
