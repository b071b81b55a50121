import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import OpenInApp from '@/session/signIn/confirmation/OpenInApp.vue'
import ResetPassword from '@/session/signIn/confirmation/ResetPassword.vue'

vi.mock('@/session/goToUrl')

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

type Opened = Awaited<ReturnType<typeof mountForTest>>

test.each<[string, (opened: Opened) => unknown, number]>([
  ['stays with the button', () => {}, 1],
  ['has closed it', ({ unmount }) => unmount(), 0],
  ['has gone to another page', ({ router }) => router.replace({ query: { q: 'fox' } }), 0],
])('the first page comes to who has no application and %s', async (_, goOn, count) => {
  const getters = {
    getBaseDeeplink: () => 'lanternbook',
    getDefaultRoute: () => RouteNames.MANAGE_PUBLICATION,
  }
  const store = createStoreForTest({ ContextStore: { getters } })
  const opened = await mountForTest(OpenInApp, { store })
  const push = vi.spyOn(opened.router, 'push')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  opened.element.querySelector('button')?.click()
  await goOn(opened)
  vi.runAllTimers()
  vi.useRealTimers()
  expect(push).toHaveBeenCalledTimes(count)
})
