import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'
import ResetProgressPopup from '@/reader/view/toolbar/ResetProgressPopup.vue'

test('if the progress cannot be reset, the popup stays open and a message appears', async () => {
  const openSystemExceptionToaster = vi.fn(async () => undefined)
  const store = createStoreForTest({
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
    MediaDetectorStore,
    ProgressStore: {
      getters: { getExtraContentFields: () => () => undefined },
      actions: { clearPublicationProgress: () => Promise.reject(new Error('busy')) },
    },
  })
  const onClose = vi.fn()
  await mountForTest(ResetProgressPopup, {
    store,
    props: { bookId: 'fox', publicationType: 'Book', onClose },
  })
  const findButton = () =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent.includes('Yes, reset'))
  await expect.poll(findButton).toBeDefined()
  findButton()?.click()
  await expect.poll(() => openSystemExceptionToaster.mock.calls).toHaveLength(1)
  expect(onClose).not.toHaveBeenCalled()
})
