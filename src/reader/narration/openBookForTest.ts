import { AssetsManager } from '@/assets/AssetsManager'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { RestClient } from '@/data/RestClient'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { BookRecord } from '@/library/records/BookRecord'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { ProgressStore } from '@/progress/ProgressStore'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { ContextStore } from '@/start/context/ContextStore'
import { readerStores } from '@/start/readerStores'
import { getTestServer, type TestServer } from '../../../sample/server/testing/getTestServer'

interface NarratedBook {
  server: TestServer
  store: RootStore
  bookId: string
  /** HTML of each paragraph, in reading order. */
  markup: string[]
}

/**
 * Opens a short generated book and loads its text, but not its narration data, which `AudioPlayer` loads. `pace` is the
 * speed of the narration, in words per minute.
 */
export async function openBookForTest({ words = 12, chapters = 2, pace = 600 } = {}): Promise<NarratedBook> {
  const server = getTestServer()
  await server.startNewBackEnd()
  OnlineStatusMonitor.setOnline()
  const serverUrl = `${location.origin}/server/`
  RestClient.init({ serverUrl, parameters: BuiltInConfiguration })
  await AssetsManager.init({ downloadUrl: serverUrl, assetStretagy: AssetStrategy.REMOTE_SOURCE })
  const bookId = await server.call('addBook', { words, chapters, pace })
  const store = createStoreForTest({
    ...readerStores,
    ContextStore,
    ManagePopupStore,
    MediaDetectorStore,
    ProgressStore,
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
