import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import ResetPassword from '@/session/signIn/confirmation/ResetPassword.vue'

test('the Enter key says what is missing, and sends a new password once', async () => {
  // Slow enough for a second press.
  const resetPassword = vi.fn(() => new Promise<never>(() => {}))
  const store = createStoreForTest({ UserStore: { actions: { resetPassword } } })
  await mountForTest(ResetPassword, { store, props: { hashCode: 'c' } })
  await page.getByPlaceholder('New Password', { exact: true }).fill('Quillfeather7')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Passwords mismatch')).toBeVisible()

  await page.getByPlaceholder('Confirm new password').fill('Quillfeather7')
  await userEvent.keyboard('{Enter}{Enter}')
  expect(resetPassword.mock.calls).toEqual([
    [expect.anything(), { password: 'Quillfeather7', taskConfirmationHashCode: 'c' }],
  ])
})
