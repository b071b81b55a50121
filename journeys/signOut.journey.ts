import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { getStore } from './support/getStore'
import { selectWithMouse } from './support/selectWords'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()
const ada = { id: 'ada', name: 'Ada Vole' }
const untouched = { theme: 'default-theme-template', place: '1.0' }

async function openBook(page: Page): Promise<void> {
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('#para_2').waitFor()
}

async function signOut(page: Page): Promise<void> {
  await page.goto(`${application.url}#/account/`)
  await page.getByRole('button', { name: 'Sign out' }).click()
  await page.getByRole('heading', { name: 'Hear every word' }).waitFor()
}

const readMarks = async (page: Page): Promise<string> =>
  (await page.locator('[data-annotation-id]').allTextContents()).join('')

async function readReader(page: Page): Promise<{ theme?: string; place?: string }> {
  const store = await getStore(page)
  return store.evaluate(({ getters }) => ({
    theme: getters['ReadingSettingsStore/getThemeName'],
    place: getters['ProgressStore/getReadingArea']?.startLocator?.serialize(),
  }))
}

/** Its editor opens by itself where a note is half written. */
const halfNote = (page: Page) => page.locator('.create-annotation-popup .ql-editor')

test('who signs out without a network leaves nothing to the next one, and finds his own when he is back', async () => {
  const page = await application.newPage({ serviceWorkers: 'allow' })
  await signInAs(page, application.url, ada)
  await openBook(page)
  const store = await getStore(page)
  await store.evaluate(({ dispatch }) =>
    dispatch('ReadingSettingsStore/setReadingThemeName', 'night-theme-template'),
  )
  await page.locator('#para_20').scrollIntoViewIfNeeded()
  await expect.poll(async () => (await readReader(page)).place).not.toBe(untouched.place)
  const other = await page.context().newPage()
  await openBook(other)
  await selectWithMouse(other, '#para_3', 'hands were')
  await other.locator('.context-menu').getByRole('button', { name: 'Note', exact: true }).click()
  await halfNote(other).fill('Half a note')
  await page.waitForFunction(() => navigator.serviceWorker.controller)

  await page.context().setOffline(true)
  await selectWithMouse(page, '#para_2', 'the morning that')
  await page.locator('.context-menu .active-category').click()
  await expect.poll(() => readMarks(page)).toBe('the morning that')
  await signOut(page)
  for (const tab of [page, other]) {
    await tab.goto(`${application.url}#/library/`)
    await tab.locator('.library-item').first().waitFor()
    expect(await tab.getByText('Recent', { exact: true }).count()).toBe(0)
  }
  for (const tab of [page, other]) {
    await openBook(tab)
    await expect.poll(() => readReader(tab)).toEqual(untouched)
    expect(await readMarks(tab)).toBe('')
    expect(await halfNote(tab).count()).toBe(0)
  }

  const isEnded = page.waitForRequest((request) => request.method() === 'DELETE')
  await page.context().setOffline(false)
  await isEnded
  await signInAs(page, application.url, { id: 'ben', name: 'Ben' })
  await openBook(page)
  await expect.poll(() => readReader(page)).toEqual(untouched)
  expect(await readMarks(page)).toBe('')
  expect(await halfNote(page).count()).toBe(0)

  await signOut(page)
  await signInAs(page, application.url, ada)
  await openBook(page)
  await expect.poll(() => readMarks(page)).toBe('the morning that')
  await expect.poll(() => halfNote(page).allInnerTexts()).toEqual(['Half a note'])

  const data = { url: 'checkSession', times: 1, response: { body: { valid: false } } }
  await page.request.post(`${application.url}server/test/intercept`, { data })
  const isSignedOut = page.waitForResponse(/session\/skiplogin/)
  await page.reload()
  await isSignedOut
  await signInAs(page, application.url, ada)
  await openBook(page)
  await expect.poll(() => halfNote(page).allInnerTexts()).toEqual(['Half a note'])
})
