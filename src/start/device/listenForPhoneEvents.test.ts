import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { listenForPhoneEvents } from '@/start/device/listenForPhoneEvents'

const heard: unknown[] = []
const note = (name: string) => async (): Promise<void> => void heard.push(name)

const store = createStoreForTest({
  ContextStore: {
    getters: { getIsDefaultLayoutInitiated: () => true },
    mutations: { setBackgroundMode: (_state, isPaused) => void heard.push(isPaused) },
  },
  ManagePopupStore,
  PlaybackStore: { actions: { pause: note('silence') } },
})
const router = createRouter({ history: createMemoryHistory(), routes: [] })
const back = vi.spyOn(router, 'back').mockReturnValue()
listenForPhoneEvents(store, router)

const fire = (name: string): unknown => document.dispatchEvent(new Event(name))

beforeEach(() => heard.splice(0))

test('the phone pauses, resumes and takes its headset away', () => {
  ;['pause', 'resume', 'headsetAdded', 'headsetRemoved'].forEach(fire)
  expect(heard).toEqual([true, false, 'silence'])
})

test('its back button closes one popup after the other but the one with a text, and then leaves the page', async () => {
  const names = ['TableOfContentsPopup', 'CreateAnnotationPopup', 'TagsPopup'] as const
  for (const name of names) await store.dispatch('ManagePopupStore/openPopup', { name })
  const opened = () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name)
  const editor = effectScope()
  editor.run(() => protectUnsavedText(() => true, { popup: 'CreateAnnotationPopup' }))
  ;['backbutton', 'backbutton'].forEach(fire)
  expect(opened()).toEqual(names.slice(0, 2))
  editor.stop()
  ;['backbutton', 'backbutton'].forEach(fire)
  expect([opened(), back.mock.calls.length]).toEqual([[], 0])
  fire('backbutton')
  expect(back).toHaveBeenCalledOnce()
  await store.dispatch('ManagePopupStore/openPopup', { name: 'BookNotDownloadedPopup' })
  fire('backbutton')
  expect(back).toHaveBeenCalledTimes(2)
})
