import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { mountForTest } from '@/layouts/mountForTest'
import LoginForgotPassword from '@/session/signIn/forms/LoginForgotPassword.vue'
import { LoginStore } from '@/session/signIn/LoginStore'
import { UserService } from '@/session/UserService'

test('the form only says that an email is on its way if the server has sent it', async () => {
  vi.spyOn(UserService, 'resetPasswordTask')
    .mockResolvedValueOnce(createResponseForTest({ status: 'ERROR' }))
    .mockResolvedValueOnce(createResponseForTest({ status: 'OK' }))
  const onOnAction = vi.fn()
  await mountForTest(LoginForgotPassword, {
    store: createStoreForTest({ LoginStore }),
    props: { onOnAction },
  })
  await page.getByRole('textbox').fill('ann@x.example')
  const send = page.getByRole('button', { name: 'Send link' })
  await send.click()
  await expect.element(page.getByText("Couldn't find that email address")).toBeVisible()
  expect(onOnAction).not.toHaveBeenCalled()
  await send.click()
  await expect.poll(() => onOnAction.mock.calls.length).toBe(1)
})
