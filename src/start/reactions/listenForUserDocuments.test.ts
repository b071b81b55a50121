import { expect, test, vi } from 'vitest'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { createStoreForTest } from '@/core/createStoreForTest'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { DocumentArrival } from '@/core/store'
import { agentEvents } from '@/data/agent/agentEvents'
import { listenForInitialDocuments, listenForUserDocuments } from '@/start/reactions/listenForUserDocuments'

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
  ['empty initial data does not reach', () => agentEvents.trigger('init_data_filled', []), []],
  [
    'initial data reaches',
    () => agentEvents.trigger('init_data_filled', documents),
    [{ documents, isInitial: true }],
  ],
  [
    'a change from another device reaches',
    () => agentEvents.trigger('update_received', { docs: documents }, 'user_rw'),
    [{ documents, isInitial: false }],
  ],
  [
    'the end of a replication reaches',
    () => agentEvents.trigger('on_complete_data'),
    [{ documents: [], isInitial: false }],
  ],
  [
    'the first replication, after which the open book is added to the recent books again, reaches',
    () => agentEvents.trigger('start_sync_finished', 'user_rw'),
    [{ documents: [], isInitial: true }, 'fox'],
  ],
])('%s the store modules', async (_title, trigger, expected) => {
  received.length = 0
  trigger()
  await expect.poll(() => received).toEqual(expected)
})

test('a change of settings keeps those that were changed on another device while no book was open', async () => {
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
