import { expect, test, vi } from 'vitest'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { createStoreForTest } from '@/core/createStoreForTest'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { DocumentArrival } from '@/core/store'
import { agentEvents } from '@/data/agent/agentEvents'
import { listenForInitialDocuments, listenForUserDocuments } from '@/start/reactions/listenForUserDocuments'

const heard: unknown[] = []
const store = createStoreForTest({
  ContextStore: { getters: { appModeGetter: () => 'reader', appState: () => 'slug' } },
  OpenParameterStore: { getters: { getPublicationId: () => 'fox', getPublicationType: () => 'Book' } },
  RecentBookStore: {
    actions: { addRecentItem: async (_store, { publicationId }) => void heard.push(publicationId) },
    onDocuments: async (_store: unknown, arrival: DocumentArrival) => void heard.push(arrival),
  },
})
listenForInitialDocuments(store)
listenForUserDocuments(store)

const documents = [{ _id: 'f', type: 'FavouritePublications' }]

test.each<[string, () => void, unknown[]]>([
  ['an empty dump', () => agentEvents.trigger('init_data_filled', []), []],
  [
    'a first dump',
    () => agentEvents.trigger('init_data_filled', documents),
    [{ documents, isInitial: true }],
  ],
  [
    'a change from another device',
    () => agentEvents.trigger('update_received', { docs: documents }, 'user_rw'),
    [{ documents, isInitial: false }],
  ],
  ['the end of a run', () => agentEvents.trigger('on_complete_data'), [{ documents: [], isInitial: false }]],
  [
    'the first run of a session, past which the open book stays the newest',
    () => agentEvents.trigger('start_sync_finished', 'user_rw'),
    [{ documents: [], isInitial: true }, 'fox'],
  ],
])('%s reaches the store modules', async (_, trigger, expected) => {
  heard.length = 0
  trigger()
  await expect.poll(() => heard).toEqual(expected)
})

test('a choice made on another device while no book is open here outlives the next one', async () => {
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
