import { userEvent } from 'vitest/browser'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import ContactUs from './ContactUs.vue'

const sendContactUsMessage = vi.fn()
const onSent = vi.fn()
const onError = vi.fn()
const longEmail = `${'reader.'.repeat(7)}one@mail.example`

let element: HTMLElement
let unmount: () => void

const getField = (id: string) => element.querySelector<HTMLInputElement>(`#${id}`)!
const getSendButton = () => element.querySelector<HTMLElement>('[type=submit]')!
const getErrors = () =>
  [...element.querySelectorAll('.text-field-message')].map((message) => message.textContent?.trim())

async function fillInForm(): Promise<void> {
  await userEvent.fill(getField('name_field'), 'Ann-Marie Lee')
  await userEvent.fill(getField('email_field'), longEmail)
  await userEvent.fill(getField('typo-error-message'), ' Good evening ')
}

beforeEach(async () => {
  vi.resetAllMocks()
  const store = createStoreForTest({
    UserStore: {
      getters: { getUser: () => ({}), getUserEmail: () => '' },
      actions: { sendContactUsMessage },
    },
    ContextStore: { getters: { isOnline: () => true } },
  })
  ;({ element, unmount } = await mountForTest(ContactUs, { store, props: { onSent, onError } }))
})
afterEach(() => unmount())

test('an incomplete form shows what is missing and is not sent', async () => {
  expect(getErrors()).toEqual(['', '', ''])
  await userEvent.click(getSendButton())
  expect(getErrors()).toEqual(['Please fill out your name', 'Please enter email', 'Message required'])

  await userEvent.fill(getField('name_field'), 'Zoë')
  await userEvent.fill(getField('typo-error-message'), '   ')
  expect(getErrors()[0]).toBe('Please use Latin characters (A-z)')
  expect(getErrors()[2]).toBe('Message required')
  expect(sendContactUsMessage).not.toHaveBeenCalled()
})

test('after two quick clicks on the send button, the message is sent only once, and its long email address is complete', async () => {
  await fillInForm()
  getSendButton().click()
  getSendButton().click()
  await expect.poll(() => onSent.mock.calls).toEqual([['Your message was successfully sent.']])
  expect(sendContactUsMessage).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    name: 'Ann-Marie Lee',
    email: longEmail,
    message: 'Good evening',
  })
})

test('if sending fails, the message stays in the form', async () => {
  sendContactUsMessage.mockRejectedValueOnce(new Error('400'))
  await fillInForm()
  await userEvent.click(getSendButton())
  await expect.poll(() => onError.mock.calls).toEqual([['Oops, something went wrong. Message was not sent']])
  expect(getField('typo-error-message').value).toBe(' Good evening ')
  await userEvent.click(getSendButton())
  await expect.poll(() => onSent.mock.calls.length).toBe(1)
})
