import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { listenForPhoneEvents } from '@/start/device/listenForPhoneEvents'

const reactions: unknown[] = []

const store = createStoreForTest({
  ContextStore: {
    getters: { getIsDefaultLayoutInitiated: () => true },
    mutations: { setBackgroundMode: (_state, isPaused) => void reactions.push(isPaused) },
  },
  ManagePopupStore,
  PlaybackStore: { actions: { pause: async () => void reactions.push('pause narration') } },
})
const router = createRouter({ history: createMemoryHistory(), routes: [] })
const back = vi.spyOn(router, 'back').mockReturnValue()
listenForPhoneEvents(store, router)

const fire = (name: string): unknown => document.dispatchEvent(new Event(name))

beforeEach(() => reactions.splice(0))

test('the store knows whether the phone has paused the application', () => {
  ;['pause', 'resume'].forEach(fire)
  expect(reactions).toEqual([true, false])
})

test('the narration pauses when the headset is removed, but not when it is added', () => {
  fire('headsetAdded')
  expect(reactions).toEqual([])
  fire('headsetRemoved')
  expect(reactions).toEqual(['pause narration'])
})

test('the Back button closes popups one by one, except one with unsaved text, and then leaves the page', async () => {
  const names = ['TableOfContentsPopup', 'CreateAnnotationPopup', 'TagsPopup'] as const
  for (const name of names) await store.dispatch('ManagePopupStore/openPopup', { name })
  const getOpenedNames = () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name)
  const editor = effectScope()
  editor.run(() => protectUnsavedText(() => true, { popup: 'CreateAnnotationPopup' }))
  ;['backbutton', 'backbutton'].forEach(fire)
  expect(getOpenedNames()).toEqual(names.slice(0, 2))
  editor.stop()
  ;['backbutton', 'backbutton'].forEach(fire)
  expect([getOpenedNames(), back.mock.calls.length]).toEqual([[], 0])
  fire('backbutton')
  expect(back).toHaveBeenCalledOnce()
  await store.dispatch('ManagePopupStore/openPopup', { name: 'BookNotDownloadedPopup' })
  fire('backbutton')
  expect(back).toHaveBeenCalledTimes(2)
})
