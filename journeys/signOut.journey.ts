/*
 * Checks that a theme, a reading position, an annotation and an unfinished note vanish when their
 * owner signs out, and that the annotation and the note return with the owner. Two tabs of one
 * browser context share the session and the connection, and the work is spread over both. The user
 * signs out offline, both tabs are checked as a guest, and after reconnecting a second user signs
 * in before the first one returns.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { getStore } from './support/getStore'
import { readAnnotatedText } from './support/readAnnotatedText'
import { selectWithMouse } from './support/selectWords'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()
const ada = { id: 'ada', name: 'Ada Vole' }
/**
 * What a reader without any changes gets. Guests and the second user are compared with it.
 */
const initialState = { theme: 'default-theme-template', position: '1.0' }

async function openBook(page: Page): Promise<void> {
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('#para_2').waitFor()
}

async function signOut(page: Page): Promise<void> {
  await page.goto(`${application.url}#/account/`)
  await page.getByRole('button', { name: 'Sign out' }).click()
  // Waiting for this heading keeps the next step from starting before the sign-out has finished.
  await page.getByRole('heading', { name: 'Hear every word' }).waitFor()
}

/**
 * The position is undefined while there is no reading area yet, so callers poll until the values
 * settle.
 */
async function getThemeAndPosition(page: Page): Promise<{ theme?: string; position?: string }> {
  const store = await getStore(page)
  return store.evaluate(({ getters }) => ({
    theme: getters['ReadingSettingsStore/getThemeName'],
    position: getters['ProgressStore/getReadingArea']?.startLocator?.serialize(),
  }))
}

/** The text field with an unfinished note, which the reader opens automatically. */
const getUnfinishedNote = (page: Page) => page.locator('.create-annotation-popup .ql-editor')

test('the work of a user who signs out offline is hidden from others, and is back after the next sign-in', async () => {
  const page = await application.newPage({ serviceWorkers: 'allow' })
  await signInAs(page, application.url, ada)
  await openBook(page)
  const store = await getStore(page)
  await store.evaluate(({ dispatch }) =>
    dispatch('ReadingSettingsStore/setReadingThemeName', 'night-theme-template'),
  )
  await page.locator('#para_20').scrollIntoViewIfNeeded()
  // Without a changed position, the later comparison with the initial state would prove nothing.
  await expect.poll(async () => (await getThemeAndPosition(page)).position).not.toBe(initialState.position)
  const otherTab = await page.context().newPage()
  await openBook(otherTab)
  await selectWithMouse(otherTab, '#para_3', 'hands were')
  await otherTab.locator('.context-menu').getByRole('button', { name: 'Note', exact: true }).click()
  await getUnfinishedNote(otherTab).fill('Half a note')
  // The controller is null until a service worker controls the page, and the steps after this one
  // run without a connection.
  await page.waitForFunction(() => navigator.serviceWorker.controller)

  // This applies to the whole context, so both tabs go offline.
  await page.context().setOffline(true)
  await selectWithMouse(page, '#para_2', 'the morning that')
  await page.locator('.context-menu .active-category').click()
  await expect.poll(() => readAnnotatedText(page)).toBe('the morning that')
  await signOut(page)
  // Only the first tab has signed out by itself; the other one must follow.
  for (const tab of [page, otherTab]) {
    await tab.goto(`${application.url}#/library/`)
    await tab.locator('.library-item').first().waitFor()
    expect(await tab.getByText('Recent', { exact: true }).count()).toBe(0)
  }
  for (const tab of [page, otherTab]) {
    await openBook(tab)
    await expect.poll(() => getThemeAndPosition(tab)).toEqual(initialState)
    expect(await readAnnotatedText(tab)).toBe('')
    expect(await getUnfinishedNote(tab).count()).toBe(0)
  }

  // The application ends the session on the server as soon as it is online.
  const signOutRequest = page.waitForRequest((request) => request.method() === 'DELETE')
  // The wait for the request starts before the connection returns, so a request sent at once is
  // not missed.
  await page.context().setOffline(false)
  await signOutRequest
  await signInAs(page, application.url, { id: 'ben', name: 'Ben' })
  await openBook(page)
  await expect.poll(() => getThemeAndPosition(page)).toEqual(initialState)
  expect(await readAnnotatedText(page)).toBe('')
  expect(await getUnfinishedNote(page).count()).toBe(0)

  await signOut(page)
  await signInAs(page, application.url, ada)
  await openBook(page)
  await expect.poll(() => readAnnotatedText(page)).toBe('the morning that')
  await expect.poll(() => getUnfinishedNote(page).allInnerTexts()).toEqual(['Half a note'])

  // The session also ends if the server no longer knows it.
  const response = { body: { valid: false } }
  // Must be set before the reload. The false answer is given once, so it does not affect later
  // checks.
  await application.server.call('intercept', { url: 'checkSession', times: 1, response })
  const guestResponse = page.waitForResponse(/session\/skiplogin/)
  await page.reload()
  // Nobody clicks "Sign out" this time: the rejected session alone turns the user into a guest.
  await guestResponse
  await signInAs(page, application.url, ada)
  await openBook(page)
  await expect.poll(() => getUnfinishedNote(page).allInnerTexts()).toEqual(['Half a note'])
})
