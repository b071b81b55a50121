import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import OpenInApp from '@/session/signIn/confirmation/OpenInApp.vue'
import ResetPassword from '@/session/signIn/confirmation/ResetPassword.vue'

vi.mock('@/session/goToUrl')

test('the Enter key shows errors in the form, and sends a valid password only once', async () => {
  // Never resolves, so that the second press happens during the request.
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

type MountedPage = Awaited<ReturnType<typeof mountForTest>>

test.each<[string, (opened: MountedPage) => unknown, number]>([
  ['the user does nothing', () => {}, 1],
  ['the user closes the popup', ({ unmount }) => unmount(), 0],
  ['the user opens another page', ({ router }) => router.replace({ query: { q: 'fox' } }), 0],
])(
  'after an attempt to open the phone application, the default page opens unless the user does something else: %s',
  async (_title, act, expectedCalls) => {
    const getters = {
      getBaseDeeplink: () => 'lanternbook',
      getDefaultRoute: () => RouteNames.MANAGE_PUBLICATION,
    }
    const store = createStoreForTest({ ContextStore: { getters } })
    const opened = await mountForTest(OpenInApp, { store })
    const push = vi.spyOn(opened.router, 'push')
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    opened.element.querySelector('button')?.click()
    await act(opened)
    vi.runAllTimers()
    vi.useRealTimers()
    expect(push).toHaveBeenCalledTimes(expectedCalls)
  },
)
