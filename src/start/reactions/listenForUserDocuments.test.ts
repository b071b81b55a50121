import { expect, test, vi } from 'vitest'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { createStoreForTest } from '@/core/createStoreForTest'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { DocumentArrival } from '@/core/store'
import { agentEvents } from '@/data/agent/agentEvents'
import { listenForInitialDocuments, listenForUserDocuments } from '@/start/reactions/listenForUserDocuments'

/** What the store modules have received: documents, and the id of a book that was added to the recent books. */
const received: unknown[] = []
const store = createStoreForTest({
  ContextStore: { getters: { appModeGetter: () => 'reader', appState: () => 'slug' } },
  OpenParameterStore: { getters: { getPublicationId: () => 'fox', getPublicationType: () => 'Book' } },
  RecentBookStore: {
    actions: { addRecentItem: async (_store, { publicationId }) => void received.push(publicationId) },
    onDocuments: async (_store: unknown, arrival: DocumentArrival) => void received.push(arrival),
  },
})
listenForInitialDocuments(store)
listenForUserDocuments(store)

const documents = [{ _id: 'f', type: 'FavouritePublications' }]

test.each<[string, () => void, unknown[]]>([
  ['empty initial data', () => agentEvents.trigger('init_data_filled', []), []],
  [
    'initial data',
    () => agentEvents.trigger('init_data_filled', documents),
    [{ documents, areOthersOutdated: true, isInitial: true }],
  ],
  [
    'a change from another device',
    () => agentEvents.trigger('update_received', { docs: documents }, 'user_rw'),
    [{ documents, areOthersOutdated: false, isInitial: false }],
  ],
  [
    'the end of a replication',
    () => agentEvents.trigger('on_complete_data'),
    [{ documents: [], areOthersOutdated: true, isInitial: false }],
  ],
  [
    'the first replication, which also adds the open book to the recent books again',
    () => agentEvents.trigger('start_sync_finished', 'user_rw'),
    [{ documents: [], areOthersOutdated: true, isInitial: true }, 'fox'],
  ],
])('the store modules receive the right documents after %s', async (_title, trigger, expected) => {
  received.length = 0
  trigger()
  await expect.poll(() => received).toEqual(expected)
})

test('after the first replication, the settings of the account apply before the store modules load their documents', async () => {
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  const settings = { userSettings: { ReaderSettings: { highlightMode: 'Darken' } } }
  UnifiedSettingService.setRequest(async (method) => (method === 'get' ? { data: settings } : undefined))
  received.length = 0
  agentEvents.trigger('start_sync_finished', 'user_rw')
  await expect.poll(() => received).toContainEqual(expect.objectContaining({ documents: [settings] }))
  expect(UnifiedSettingService.getSetting('ReaderSettings', 'highlightMode')).toBe('Darken')
})

test('saving a setting keeps the settings that another device has changed, even if no book was open', async () => {
  const request = vi.fn(async () => undefined)
  UnifiedSettingService.setRequest(request)
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  const userSettings = { ReaderSettings: { scrollingMode: 'eachLineMode' } }
  const document = { _id: 's', type: 'userSettings', userSettings }
  agentEvents.trigger('update_received', { docs: [document] }, 'user_rw')
  expect(request).not.toHaveBeenCalled()
  await UnifiedSettingService.setSetting('ReaderSettings', 'wikiMode', false)
  expect(request).toHaveBeenCalledWith('post', 'UserSettingsController', 'set', {
    groupName: 'ReaderSettings',
    userSettings: expect.objectContaining({ scrollingMode: 'eachLineMode', wikiMode: false }),
    settingTimes: expect.objectContaining({ wikiMode: expect.any(Number) }),
  })
})
