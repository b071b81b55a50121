import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { ProgressStore } from '@/progress/ProgressStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { PublicationDownloadLogicService } from '@/reader/opening/PublicationDownloadLogicService'
import { createOpenParameters } from '@/reader/opening/PublicationOpenParameters'
import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'

/** Creates a store in which "book" is open at paragraph 5, and in which its text has been updated. */
function createReaderStore({ isHeaderVisible = false, spokenParaId = '' } = {}): RootStore {
  const openParams = createOpenParameters({
    publicationId: 'book',
    publicationType: 'Book',
    paraId: 'para_5',
  })
  return createStoreForTest({
    ContextStore: {
      getters: {
        appModeGetter: () => 'reader',
        appState: () => 'slug',
        getIsMetaBlockInViewport: () => isHeaderVisible,
        isOnline: () => true,
        // Prevents the automatic download after the update.
        isViewMode: () => true,
      },
    },
    OpenParameterStore: {
      ...OpenParameterStore,
      state: () => ({ ...OpenParameterStore.state(), openParams }),
    },
    PlaybackStore: {
      getters: { isAudioPlaying: () => spokenParaId !== '', getCurrentParaId: () => spokenParaId },
    },
    ProgressStore,
    PublicationStore: {
      getters: { getMeta: () => () => null },
      actions: {
        initBookAssets: async () => undefined,
        autoUpdateBook: async () => ({ isUpdated: () => true, isContentDownloaded: () => true }),
        // The new text is not visible yet.
        initPublicationContent: async ({ commit }) => commit('ProgressStore/clearReadingArea'),
      },
    },
  })
}

const router = createRouter({ history: createMemoryHistory(), routes: [] })

test.each([
  ['the opened paragraph if it is still visible', '4.20', '6.3', false, '', 'para_5'],
  ['the first visible paragraph if the user has scrolled', '40.20', '42.3', false, '', 'para_40'],
  ['the book header if the user has gone back to it', '40.20', '42.3', true, '', ''],
  ['the spoken paragraph if the header is visible, too', '40.20', '42.3', true, 'para_1', 'para_1'],
])(
  'after an automatic update, the text opens at %s',
  async (_title, start, end, isHeaderVisible, spokenParaId, paraId) => {
    const store = createReaderStore({ isHeaderVisible, spokenParaId })
    store.commit('ProgressStore/setReadingArea', new RangeLocator(deserialize(start), deserialize(end)))
    const getRequests = () => [
      store.getters['OpenParameterStore/getReloadRequest'],
      store.getters['OpenParameterStore/getPlaceRequest'],
    ]
    const oldRequests = getRequests()
    await PublicationDownloadLogicService.downloadAutoupdate(store, router)
    expect(store.getters['OpenParameterStore/getParaId']).toBe(paraId)
    const areNew = getRequests().map((request, index) => request !== oldRequests[index])
    // Opening the book again would stop the narration.
    const isReopened = paraId === ''
    expect(areNew).toEqual([isReopened, !isReopened])
  },
)

test('an automatic update does not move a book that the user has opened in the meantime', async () => {
  const store = createReaderStore()
  store.subscribeAction({
    before: ({ type }) => {
      if (type !== 'PublicationStore/initPublicationContent') return
      store.commit('OpenParameterStore/setOpenParameters', { publicationId: 'next book', paraId: 'para_9' })
    },
  })
  await PublicationDownloadLogicService.downloadAutoupdate(store, router)
  expect(store.getters['OpenParameterStore/getParaId']).toBe('para_9')
})
