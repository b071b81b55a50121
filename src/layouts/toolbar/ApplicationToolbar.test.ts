import { expect, test, vi } from 'vitest'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'
import ApplicationToolbar from './ApplicationToolbar.vue'

test('a touch pauses the narration before the control under it acts', async () => {
  const happened: string[] = []
  const tell = (what: string) => vi.fn(async () => void happened.push(what))
  const store = createStoreForTest({
    ContextStore: { getters: { isOnline: () => true }, actions: { toolbarLoaded: async () => {} } },
    ManagePopupStore: { ...ManagePopupStore, actions: { openErrorToaster: tell('no book') } },
    MediaDetectorStore,
    PlaybackStore: { actions: { pause: tell('pause') } },
    VocabularyAssessmentStore: { getters: { getAssessmentPageHeader: () => ({}) } },
  })
  const { element, unmount } = await mountForTest(ApplicationToolbar, { store })

  const button = element.querySelector<HTMLElement>('[data-item=book_icon] button')
  button?.dispatchEvent(new TouchEvent('touchend', { bubbles: true }))
  button?.click()
  expect(happened).toEqual(['pause', 'no book'])
  unmount()
})
