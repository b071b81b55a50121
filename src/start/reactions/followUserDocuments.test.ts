import { expect, test, vi } from 'vitest'
import { createTestStore } from '@/core/createTestStore'
import { agentEvents } from '@/data/agent/agentEvents'
import { followFirstDocuments, followUserDocuments } from '@/start/reactions/followUserDocuments'

vi.mock('@/start/loadReaderStores', () => ({
  whenReaderStoresLoaded: async () => (await import('@/core/runningStore')).store,
}))

const heard: unknown[] = []
const hear =
  (name: string) =>
  async (_store: unknown, payload?: unknown): Promise<void> =>
    void heard.push([name, payload])
const ignore = async (): Promise<void> => undefined

const store = createTestStore({
  ContextStore: { getters: { appModeGetter: () => 'reader', appState: () => 'slug' } },
  OpenParameterStore: { getters: { getPublicationId: () => 'fox', getPublicationType: () => 'Book' } },
  FavouritePublicationsStore: { actions: { initFavouritePublications: hear('favourites') } },
  RecentBookStore: { actions: { fillRecentItemStore: hear('recent'), addRecentItem: hear('add') } },
  ReadingSettingsStore: { actions: { updateUserSettingsStorage: hear('settings') } },
  ActivityStore: { actions: { fillUserActivity: ignore } },
  CompilationsStore: { actions: { initCompilations: hear('compilations') } },
  ProgressStore: {
    actions: {
      fillLibraryProgress: ignore,
      fillPublicationProgressById: hear('progress'),
      retrieveSuggestionsProgress: ignore,
    },
  },
})
followFirstDocuments(store)
followUserDocuments(store)

const favourites = { _id: 'f', type: 'FavouritePublications' }
const recentBooks = { _id: 'r', type: 'RecentBook' }
const settings = { _id: 's', type: 'userSettings' }

const reader: unknown[] = [
  ['compilations', undefined],
  ['progress', { publicationId: 'fox', type: 'Book' }],
]
const recentItems: unknown = ['recent', { appMode: 'reader', recentBooks: undefined }]

test.each<[string, () => void, unknown[]]>([
  ['an empty dump', () => agentEvents.trigger('init_data_filled', []), []],
  [
    'a first dump',
    () => agentEvents.trigger('init_data_filled', [favourites]),
    [['favourites', favourites], recentItems, ...reader],
  ],
  [
    'a change from another device',
    () => agentEvents.trigger('update_received', { docs: [recentBooks, settings] }, 'user_rw'),
    [
      ['favourites', undefined],
      ['recent', { appMode: 'reader', recentBooks }],
      ['settings', settings],
      ...reader,
    ],
  ],
  ['the end of a run', () => agentEvents.trigger('on_complete_data'), [['favourites', undefined], ...reader]],
  [
    'the first run of a session',
    () => agentEvents.trigger('start_sync_finished', 'user_rw'),
    [['favourites', undefined], recentItems, ...reader, ['add', { publicationId: 'fox', appMode: 'reader' }]],
  ],
])('%s brings the stores up to date', async (_, trigger, expected) => {
  heard.length = 0
  trigger()
  await vi.waitFor(() => expect(heard).toHaveLength(expected.length))
  expect(heard).toEqual(expect.arrayContaining(expected))
})
