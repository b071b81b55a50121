import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick, ref } from 'vue'
import { wouldReloadLoseText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { RestClient } from '@/data/RestClient'
import { mountForTest } from '@/layouts/mountForTest'
import ShareActivity from '@/progress/sharing/ShareActivity.vue'
import { SubscriptionStore } from '@/session/subscriptions/SubscriptionStore'

const ownEmail = 'mole@garden.example'
const rat = 'rat@river.example'
const toad = 'toad@hall.example'
const storedSubscriptions = {
  teacherSubscribe: [rat, toad].map((email) => ({ email, reportType: 'daily' })),
  selfSubscribe: [],
  newsSubscribe: [],
}
const openSystemExceptionToaster = vi.fn(async () => undefined)
const sendRequest = vi.fn(async (): Promise<object> => ({}))
const retryRound = ref(1)

let element: HTMLElement
let store: RootStore

beforeEach(async () => {
  vi.clearAllMocks()
  sendRequest.mockResolvedValue({})
  vi.spyOn(RestClient, 'restRequest').mockImplementation((async (method: string) => ({
    data: method === 'get' ? storedSubscriptions : await sendRequest(),
  })) as never)
  store = createStoreForTest({
    SubscriptionStore,
    ContextStore: { getters: { isOnline: () => true, getRetryRound: () => retryRound.value } },
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
    UserStore: { getters: { getUser: () => ({ id: 'mole', email: ownEmail }) as never } },
  })
  element = (await mountForTest(ShareActivity, { store })).element
  await expect.poll(listEmails).toEqual([rat, toad])
})

const listEmails = () =>
  [...element.querySelectorAll('.emails-address')].map(({ textContent }) => textContent)
const getMessage = () => element.querySelector('.text-field-message')?.textContent?.trim()

const clickElement = (selector: string): void => element.querySelector<HTMLElement>(selector)?.click()

function enterEmail(email: string): HTMLInputElement {
  const field = element.querySelector('input[name=email]') as HTMLInputElement
  field.value = email
  field.dispatchEvent(new Event('input'))
  return field
}

function submitEmail(email: string): void {
  enterEmail(email).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
}

test('recipients who could not be loaded appear when failed requests are repeated', async () => {
  store.commit('SubscriptionStore/resetStore')
  vi.mocked(RestClient.restRequest).mockRejectedValueOnce(new Error('502'))
  ;({ element } = await mountForTest(ShareActivity, { store }))
  expect(listEmails()).toEqual([])
  retryRound.value += 1
  await expect.poll(listEmails).toEqual([rat, toad])
})

test('a recipient returns to the same position in the list if the server does not remove them', async () => {
  sendRequest.mockResolvedValue({ message: 'Not now.' })
  clickElement('.emails-row button')
  await expect.poll(listEmails).toEqual([toad])
  await expect.poll(listEmails).toEqual([rat, toad])
  expect(openSystemExceptionToaster).toHaveBeenCalledOnce()
})

test('a recipient who could not be removed does not appear in the list of the next user', async () => {
  sendRequest.mockImplementation(async () => {
    // What a sign-out does.
    store.commit('SubscriptionStore/resetStore')
    return { message: 'Not now.' }
  })
  clickElement('.emails-row button')
  await expect.poll(() => openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect(listEmails()).toEqual([])
})

test.each<[string, () => void, isSelfNotified?: boolean]>([
  ['a recipient that was not added', () => submitEmail('badger@wood.example')],
  ['a period that was not saved', () => clickElement('.emails-row:last-child .v-tab:last-child')],
  [
    'a period that was not saved for reports to the user',
    () => clickElement('.self-notify-row .v-tab:first-child'),
    true,
  ],
  ['reports to the user that were not switched on', () => clickElement('input[name=selfNotify]')],
])('%s disappears again', async (_title, change, isSelfNotified = false) => {
  store.commit('SubscriptionStore/setSelfNotify', isSelfNotified)
  await nextTick()
  const getSettings = () => JSON.stringify(store.getters['SubscriptionStore/getUserSubscriptionView'])
  const savedSettings = getSettings()
  sendRequest.mockResolvedValue({ message: 'Not now.' })
  change()
  await expect.poll(() => openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect(sendRequest).toHaveBeenCalledOnce()
  expect(getSettings()).toBe(savedSettings)
})

test('an email address that was entered but not added counts as unsaved text', async () => {
  enterEmail('badger@wood.example')
  expect(wouldReloadLoseText()).toBe(true)
  submitEmail('badger@wood.example')
  expect(wouldReloadLoseText()).toBe(false)
})

test('adding the user’s own email address switches on reports to the user', async () => {
  submitEmail(` ${ownEmail.toUpperCase()} `)
  await expect
    .poll(() => element.querySelector<HTMLInputElement>('input[name=selfNotify]')?.checked)
    .toBe(true)
  expect(listEmails()).toEqual([rat, toad])
  submitEmail(ownEmail)
  await expect.poll(getMessage).toBe('Email is already added')
  expect(sendRequest).toHaveBeenCalledOnce()
})

test.each([
  ['', 'Please enter valid email'],
  ['nobody', 'Please enter valid email'],
  [rat.toUpperCase(), 'Email is already added'],
])('adding "%s" shows the error "%s"', async (email, message) => {
  submitEmail(email)
  await expect.poll(getMessage).toBe(message)
  expect(sendRequest).not.toHaveBeenCalled()
})

test('a click on the icon next to an invalid address shows the error, and moves the focus back to the field', async () => {
  const field = enterEmail('nobody')
  await page.getByRole('button', { name: 'Add email...' }).click()
  await expect.poll(getMessage).toBe('Please enter valid email')
  expect(document.activeElement).toBe(field)
})
