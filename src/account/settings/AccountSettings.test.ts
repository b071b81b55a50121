import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { SetupContext } from 'vue'
import AccountSettings from '@/account/settings/AccountSettings.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

// The other parts of the page need more store modules.
vi.mock('@/layouts/settings/SettingsTabsList.vue', () => ({
  default: { render: ({ $slots }: { $slots: SetupContext['slots'] }) => $slots.default?.() },
}))
vi.mock('@/account/settings/AvatarSettings.vue', () => ({ default: { render: () => null } }))
vi.mock('@/account/settings/DeletionSettings.vue', () => ({ default: { render: () => null } }))
vi.mock('@/account/settings/EmailPreferencesControl.vue', () => ({ default: { render: () => null } }))
vi.mock('@/progress/sharing/ShareActivity.vue', () => ({ default: { render: () => null } }))

test('a password is only reported as changed when the server has accepted it', async () => {
  const updateUserData = vi
    .fn()
    .mockResolvedValueOnce({ isSaved: false })
    .mockResolvedValueOnce({ isValidPassword: false })
    .mockResolvedValueOnce(undefined)
  const openSuccessToaster = vi.fn(async () => undefined)
  const store = createStoreForTest({
    ContextStore: { getters: { isOnline: () => true, brand: () => 'vorla' } },
    MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false }) as never } },
    UserStore: {
      getters: {
        isLoggedIn: () => true,
        getUser: () => ({ name: 'Ann', hasPassword: true }),
        getTempUserData: () => ({ name: 'Ann' }),
      },
      actions: { updateUserData, fillTempUserData: async () => undefined },
    },
    ManagePopupStore: { actions: { openSuccessToaster } },
  })
  await mountForTest(AccountSettings, { store })
  await page.getByRole('button', { name: 'Change password' }).click()
  await page.getByLabelText('Current password').fill('Quillfeather7')
  await page.getByLabelText('New password', { exact: true }).fill('Quillfeather8')
  await page.getByLabelText('Confirm new password').fill('Quillfeather8')
  for (const expectedMessages of [0, 0, 1]) {
    await userEvent.keyboard('{Enter}')
    await expect.element(page.getByRole('button', { name: 'Save changes' })).toBeEnabled()
    expect(openSuccessToaster).toHaveBeenCalledTimes(expectedMessages)
  }
  expect(updateUserData).toHaveBeenCalledTimes(3)
})
