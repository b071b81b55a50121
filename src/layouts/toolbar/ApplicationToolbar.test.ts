/*
 * Mounts the whole toolbar with store actions that only record their names, so that one array
 * shows the order in which a touch and the click after it took effect.
 */
import { expect, test, vi } from 'vitest'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'
import ApplicationToolbar from './ApplicationToolbar.vue'

test('touching a toolbar button pauses the narration before the button reacts', async () => {
  const calls: string[] = []
  // `void` drops the new length that `push` returns, so the action resolves to undefined.
  const recordCall = (name: string) => vi.fn(async () => void calls.push(name))
  const store = createStoreForTest({
    ContextStore: { getters: { isOnline: () => true }, actions: { toolbarLoaded: async () => {} } },
    ManagePopupStore: { ...ManagePopupStore, actions: { openErrorToaster: recordCall('openErrorToaster') } },
    MediaDetectorStore,
    PlaybackStore: { actions: { pause: recordCall('pause') } },
    VocabularyAssessmentStore: { getters: { getAssessmentPageHeader: () => ({}) } },
  })
  const { element, unmount } = await mountForTest(ApplicationToolbar, { store })

  const button = element.querySelector<HTMLElement>('[data-item=book_icon] button')
  // A dispatched `touchend` does not cause a click, so the test sends both, in the order of a real
  // tap. Bubbling lets a listener on an ancestor receive the touch.
  button?.dispatchEvent(new TouchEvent('touchend', { bubbles: true }))
  button?.click()
  expect(calls).toEqual(['pause', 'openErrorToaster'])
  unmount()
})
