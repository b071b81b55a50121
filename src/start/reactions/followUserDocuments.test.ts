import { expect, test, vi } from 'vitest'
import { createTestStore } from '@/core/testStore'
import { agentEvents } from '@/data/agent/agentEvents'
import { followFirstDocuments, followUserDocuments } from '@/start/reactions/followUserDocuments'

const heard: unknown[] = []
const hear =
  (name: string) =>
  async (_store: unknown, payload?: unknown): Promise<void> =>
    void heard.push([name, payload])

const store = createTestStore({
  ContextStore: { getters: { appModeGetter: () => 'reader', appState: () => 'slug' } },
  OpenParameterStore: { getters: { getPublicationId: () => 'fox', getPublicationType: () => 'Book' } },
  FavouritePublicationsStore: { actions: { initFavouritePublications: hear('favourites') } },
  RecentBookStore: { actions: { fillRecentItemStore: hear('recent'), addRecentItem: hear('add') } },
})
followFirstDocuments(store)
followUserDocuments(store)

const favourites = { _id: 'f', type: 'FavouritePublications' }
const recentBooks = { _id: 'r', type: 'RecentBook' }

test.each([
  ['an empty dump', () => agentEvents.trigger('init_data_filled', []), []],
  [
    'a first dump',
    () => agentEvents.trigger('init_data_filled', [favourites]),
    [
      ['favourites', favourites],
      ['recent', { appMode: 'reader', recentBooks: undefined }],
    ],
  ],
  [
    'a change from another device',
    () => agentEvents.trigger('update_received', { docs: [recentBooks] }, 'user_rw'),
    [
      ['favourites', undefined],
      ['recent', { appMode: 'reader', recentBooks }],
    ],
  ],
  ['the end of a run', () => agentEvents.trigger('on_complete_data'), [['favourites', undefined]]],
  [
    'the first run of a session',
    () => agentEvents.trigger('start_sync_finished', 'user_rw'),
    [
      ['favourites', undefined],
      ['recent', { appMode: 'reader', recentBooks: undefined }],
      ['add', { publicationId: 'fox', appMode: 'reader' }],
    ],
  ],
])('%s brings the stores up to date', async (_, trigger, expected) => {
  heard.length = 0
  trigger()
  await vi.waitFor(() => expect(heard).toEqual(expected))
})
