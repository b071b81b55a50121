import { beforeEach, expect, test, vi } from 'vitest'
import { isTextAtRisk } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RunningStore } from '@/core/store'
import { RestClient } from '@/data/RestClient'
import { mountForTest } from '@/layouts/mountForTest'
import ShareActivity from '@/progress/sharing/ShareActivity.vue'
import { SubscriptionStore } from '@/session/mails/SubscriptionStore'

const own = 'mole@garden.example'
const rat = 'rat@river.example'
const toad = 'toad@hall.example'
const stored = {
  teacherSubscribe: [rat, toad].map((email) => ({ email, reportType: 'daily' })),
  selfSubscribe: [],
  newsSubscribe: [],
}
const openSystemExceptionToaster = vi.fn(async () => undefined)
const send = vi.fn(async (): Promise<object> => ({}))

let element: HTMLElement
let store: RunningStore

beforeEach(async () => {
  vi.clearAllMocks()
  send.mockResolvedValue({})
  vi.spyOn(RestClient, 'restRequest').mockImplementation((async (method: string) => ({
    data: method === 'get' ? stored : await send(),
  })) as never)
  store = createStoreForTest({
    SubscriptionStore,
    ContextStore: { getters: { isOnline: () => true } },
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
    UserStore: { getters: { getUser: () => ({ id: 'mole', email: own }) as never } },
  })
  element = (await mountForTest(ShareActivity, { store })).element
  await expect.poll(listEmails).toEqual([rat, toad])
})

const listEmails = () =>
  [...element.querySelectorAll('.emails-address')].map(({ textContent }) => textContent)
const getMessage = () => element.querySelector('.text-field-message')?.textContent?.trim()

function type(email: string): HTMLInputElement {
  const field = element.querySelector('input[name=email]') as HTMLInputElement
  field.value = email
  field.dispatchEvent(new Event('input'))
  return field
}

function enter(email: string): void {
  type(email).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
}

test('whom the server does not remove is back in his place', async () => {
  send.mockResolvedValue({ message: 'Not now.' })
  element.querySelector<HTMLElement>('.emails-row button')?.click()
  await expect.poll(listEmails).toEqual([toad])
  await expect.poll(listEmails).toEqual([rat, toad])
  expect(openSystemExceptionToaster).toHaveBeenCalledOnce()
})

test('an address goes unasked only when it was added', async () => {
  type('badger@wood.example')
  expect(isTextAtRisk()).toBe(true)
  enter('badger@wood.example')
  expect(isTextAtRisk()).toBe(false)
})

test('one’s own address asks for reports to oneself', async () => {
  enter(` ${own.toUpperCase()} `)
  await expect
    .poll(() => element.querySelector<HTMLInputElement>('input[name=selfNotify]')?.checked)
    .toBe(true)
  expect(listEmails()).toEqual([rat, toad])
  enter(own)
  await expect.poll(getMessage).toBe('Email is already added')
  expect(send).toHaveBeenCalledOnce()
})

test.each([
  ['', 'Please enter valid email'],
  ['nobody', 'Please enter valid email'],
  [rat.toUpperCase(), 'Email is already added'],
])('"%s" is not added', async (email, message) => {
  enter(email)
  await expect.poll(getMessage).toBe(message)
  expect(send).not.toHaveBeenCalled()
})
