import { userEvent } from 'vitest/browser'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import ContactUs from './ContactUs.vue'

const sendContactUsMessage = vi.fn()
const onSent = vi.fn()
const onError = vi.fn()
const longAddress = `${'reader.'.repeat(7)}one@mail.example`

let element: HTMLElement
let unmount: () => void

const field = (id: string) => element.querySelector<HTMLInputElement>(`#${id}`)!
const send = () => element.querySelector<HTMLElement>('[type=submit]')!
const errors = () =>
  [...element.querySelectorAll('.text-field-message')].map((message) => message.textContent?.trim())

async function fillIn(): Promise<void> {
  await userEvent.fill(field('name_field'), 'Ann-Marie Lee')
  await userEvent.fill(field('email_field'), longAddress)
  await userEvent.fill(field('typo-error-message'), ' Good evening ')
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

test('an empty form tells what is missing, and nothing is sent', async () => {
  expect(errors()).toEqual(['', '', ''])
  await userEvent.click(send())
  expect(errors()).toEqual(['Please fill out your name', 'Please enter email', 'Message required'])

  await userEvent.fill(field('name_field'), 'Zoë')
  await userEvent.fill(field('typo-error-message'), '   ')
  expect(errors()[0]).toBe('Please use Latin characters (A-z)')
  expect(errors()[2]).toBe('Message required')
  expect(sendContactUsMessage).not.toHaveBeenCalled()
})

test('two quick presses send one message, with the whole address', async () => {
  await fillIn()
  send().click()
  send().click()
  await expect.poll(() => onSent.mock.calls).toEqual([['Your message was successfully sent.']])
  expect(sendContactUsMessage).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    name: 'Ann-Marie Lee',
    email: longAddress,
    message: 'Good evening',
  })
})

test('a message that was not sent stays in the form', async () => {
  sendContactUsMessage.mockRejectedValueOnce(new Error('400'))
  await fillIn()
  await userEvent.click(send())
  await expect.poll(() => onError.mock.calls).toEqual([['Oops, something went wrong. Message was not sent']])
  expect(field('typo-error-message').value).toBe(' Good evening ')
  await userEvent.click(send())
  await expect.poll(() => onSent.mock.calls.length).toBe(1)
})
