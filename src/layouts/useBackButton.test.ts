/*
 * Opens several layers on one page and goes back repeatedly, to check what each step closes. The
 * layers are unsaved text, a popup of the page itself and two popups in `ManagePopupStore`. The
 * steps depend on each other, because each starts with what the previous one left open.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { effectScope, ref } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { closeOnBack } from '@/controls/popups/pagePopups'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useBackButton } from '@/layouts/useBackButton'

test('on a phone, going back closes the popups one by one, even if there is no page to go back to', async () => {
  const store = createStoreForTest({
    ManagePopupStore,
    ContextStore: {
      getters: { isDeviceBrowser: () => true, getIsPresentPublicationMounted: () => false },
    },
  })
  const isTextUnsaved = ref(true)
  const close = vi.fn()
  const pageScope = effectScope()
  const setup = () => {
    useBackButton()
    protectUnsavedText(() => isTextUnsaved.value)
    // Stopping the scope ends the registration of the page's popup, so the next step back reaches
    // the popups in the store.
    pageScope.run(() => closeOnBack(() => [close(), pageScope.stop()]))
    return () => null
  }
  await mountForTest({ setup }, { store })
  for (const name of ['AppMenuWrapper', 'LanguagePopup'] as const) {
    await store.dispatch('ManagePopupStore/openPopup', { name, shown: false })
  }
  const countPopups = () => store.getters['ManagePopupStore/getOpenedPopups'].length

  // In a desktop browser, this key triggers `CloseWatcher`, like the back button of a phone.
  await userEvent.keyboard('{Escape}')
  // The unsaved text keeps everything open. The handler then creates a new `CloseWatcher`, as each
  // reports only one step.
  expect(countPopups()).toBe(2)
  isTextUnsaved.value = false
  await userEvent.keyboard('{Escape}')
  expect([close.mock.calls.length, countPopups()]).toEqual([1, 2])
  await userEvent.keyboard('{Escape}')
  expect(countPopups()).toBe(1)
  await userEvent.keyboard('{Escape}')
  expect(countPopups()).toBe(0)

  // There is no page below this popup. Going back must leave it, and not only close the popup.
  await store.dispatch('ManagePopupStore/openPopup', { name: 'BookNotDownloadedPopup', shown: false })
  // `hasPageBelowPopups` returns false for this popup, so no `CloseWatcher` is waiting for the
  // key.
  await userEvent.keyboard('{Escape}')
  expect(countPopups()).toBe(1)
})
