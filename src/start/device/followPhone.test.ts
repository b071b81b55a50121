import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { keepUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { followPhone } from '@/start/device/followPhone'

const heard: unknown[] = []
const note = (name: string) => async (): Promise<void> => void heard.push(name)
let openedPopups = 2

const store = createStoreForTest({
  ContextStore: {
    getters: { getIsDefaultLayoutInitiated: () => true },
    mutations: { setBackgroundMode: (_state, isPaused) => void heard.push(isPaused) },
  },
  ManagePopupStore: {
    getters: { isPopupOpened: () => () => openedPopups > 0 },
    actions: {
      async closeLastPopup() {
        openedPopups -= 1
      },
    },
  },
  PlaybackStore: { actions: { pause: note('silence') } },
})
const router = createRouter({ history: createMemoryHistory(), routes: [] })
const back = vi.spyOn(router, 'back').mockReturnValue()
followPhone(store, router)

const fire = (name: string): unknown => document.dispatchEvent(new Event(name))

beforeEach(() => heard.splice(0))

test('the phone pauses, resumes and takes its headset away', () => {
  ;['pause', 'resume', 'headsetAdded', 'headsetRemoved'].forEach(fire)
  expect(heard).toEqual([true, false, 'silence'])
})

test('its back button closes one popup after the other, and then leaves the page', () => {
  const editor = effectScope()
  editor.run(() => keepUnsavedText(() => true))
  fire('backbutton')
  expect(openedPopups).toBe(2)
  editor.stop()
  ;['backbutton', 'backbutton'].forEach(fire)
  expect([openedPopups, back.mock.calls.length]).toEqual([0, 0])
  fire('backbutton')
  expect(back).toHaveBeenCalledOnce()
})
