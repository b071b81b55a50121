import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { effectScope, ref } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { closeOnBack } from '@/controls/popups/pagePopups'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useBackButton } from '@/layouts/useBackButton'

test("a phone's Back closes one popup after the other where there is no page to go back to", async () => {
  const store = createStoreForTest({
    ManagePopupStore,
    ContextStore: {
      getters: { isDeviceBrowser: () => true, getIsPresentPublicationMounted: () => false },
    },
  })
  const isWriting = ref(true)
  const close = vi.fn()
  const pageScope = effectScope()
  const setup = () => {
    useBackButton()
    protectUnsavedText(() => isWriting.value)
    pageScope.run(() => closeOnBack(() => [close(), pageScope.stop()]))
    return () => null
  }
  await mountForTest({ setup }, { store })
  for (const name of ['AppMenuWrapper', 'LanguagePopup'] as const) {
    await store.dispatch('ManagePopupStore/openPopup', { name, shown: false })
  }
  const countPopups = () => store.getters['ManagePopupStore/getOpenedPopups'].length

  // At a desk the browser sends by this key what a phone sends by Back.
  await userEvent.keyboard('{Escape}')
  expect(countPopups()).toBe(2)
  isWriting.value = false
  await userEvent.keyboard('{Escape}')
  expect([close.mock.calls.length, countPopups()]).toEqual([1, 2])
  await userEvent.keyboard('{Escape}')
  expect(countPopups()).toBe(1)
  await userEvent.keyboard('{Escape}')
  expect(countPopups()).toBe(0)

  // Below it there is no page that could stay.
  await store.dispatch('ManagePopupStore/openPopup', { name: 'BookNotDownloadedPopup', shown: false })
  await userEvent.keyboard('{Escape}')
  expect(countPopups()).toBe(1)
})
