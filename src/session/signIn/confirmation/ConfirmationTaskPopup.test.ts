import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { mountForTest } from '@/layouts/mountForTest'
import ConfirmationTaskPopup from '@/session/signIn/confirmation/ConfirmationTaskPopup.vue'

test.each([
  ['the request fails', () => Promise.reject(new Error('Network Error'))],
  ['the server refuses it', async () => createResponseForTest({ status: 'ERROR' })],
])(
  'the form for a new password stays open if %s, so that the user can try again',
  async (_title, respond) => {
    const resetPassword = vi.fn(respond)
    const openErrorToaster = vi.fn(async () => undefined)
    const store = createStoreForTest({
      UserStore: { actions: { resetPassword } },
      ManagePopupStore: { actions: { openErrorToaster } },
    })
    const onPopupEvent = vi.fn()
    const popupContext = { data: { taskType: 'ResetPassword', status: 'Confirm' }, hashCode: 'c' }
    await mountForTest(ConfirmationTaskPopup, { store, props: { popupContext, onPopupEvent } })
    await page.getByPlaceholder('New Password', { exact: true }).fill('Quillfeather7')
    await page.getByPlaceholder('Confirm new password').fill('Quillfeather7')
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    await userEvent.keyboard('{Enter}')
    await expect.poll(() => openErrorToaster.mock.calls.length).toBe(1)
    vi.advanceTimersByTime(10_000)
    expect(onPopupEvent).not.toHaveBeenCalled()
    await userEvent.keyboard('{Enter}')
    await expect.poll(() => resetPassword.mock.calls.length).toBe(2)
  },
)
