import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import CancelDeleteAccountPopup from '@/account/deletion/CancelDeleteAccountPopup.vue'
import ConfirmDeleteAccountPopup from '@/account/deletion/ConfirmDeleteAccountPopup.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'

test.each([
  [
    'if the account could not be deleted, the popup does not report success',
    { popup: ConfirmDeleteAccountPopup, props: { deleteDelay: 'now' }, button: 'Delete my account' },
  ],
  [
    'if the deletion could not be canceled, the popup stays open',
    { popup: CancelDeleteAccountPopup, props: {}, button: "Yes, I'm staying" },
  ],
])('%s, and the user can try again', async (_title, { popup, props, button }) => {
  const request = vi.fn().mockRejectedValueOnce(new Error('refused')).mockResolvedValueOnce({})
  const showSuccess = vi.fn(async () => undefined)
  const openSystemExceptionToaster = vi.fn(async () => undefined)
  const store = createStoreForTest({
    ContextStore: { getters: { isOnline: () => true, getDefaultRoute: () => RouteNames.MANAGE_PUBLICATION } },
    MediaDetectorStore,
    UserStore: {
      getters: { getUserEmail: () => 'ann@x.example' },
      actions: {
        deleteUserAccount: request,
        cancelDeleteAccount: request,
        getUserProfile: async () => undefined,
      },
    },
    ManagePopupStore: {
      actions: { openPopup: showSuccess, closePopup: showSuccess, openSystemExceptionToaster },
    },
  })
  await mountForTest(popup, { store, props })
  const confirm = page.getByRole('button', { name: button })
  await confirm.click()
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  expect(showSuccess).not.toHaveBeenCalled()
  await confirm.click()
  await expect.poll(() => showSuccess.mock.calls.length).toBe(1)
})
