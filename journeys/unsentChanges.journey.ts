import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { afterEach, expect, test } from 'vitest'
import { findBrowser } from '../browser.mjs'
import type { TestServer } from '../sample/server/testing/getTestServer'
import { signInWithProvider } from './support/signInWithProvider'
import { startBackEndForPage } from './support/startBackEndForPage'
import { useApplication } from './support/useApplication'

const application = useApplication()
/** In ms */
const DAY = 24 * 60 * 60 * 1000
/** The requests that save a note, an essay task or a quiz. */
const SAVE_REQUESTS = /materials\/update|persistEssayTask|persistTest/

/** The folder with the browser profile, which stays when the browser ends. */
let profileFolder: string
let browser: BrowserContext

afterEach(async () => {
  await browser.close()
  await rm(profileFolder, { recursive: true, force: true, maxRetries: 5 })
})

async function startBrowser(): Promise<Page> {
  browser = await chromium.launchPersistentContext(profileFolder, {
    executablePath: findBrowser(),
    locale: 'en-US',
  })
  browser.setDefaultTimeout(120_000)
  // Prevents the popup that asks a new user for their role, age and language.
  await browser.addInitScript(() => localStorage.setItem('popupClosed', 'true'))
  return browser.pages()[0] ?? browser.newPage()
}

/** Crashes the browser, so that the page receives no event and the browser cannot save anything. */
async function crashBrowser(page: Page): Promise<void> {
  const closeEvent = browser.waitForEvent('close')
  const devTools = await browser.newCDPSession(page)
  devTools.send('Browser.crash').catch(() => undefined)
  await closeEvent
}

async function signIn(page: Page, provider: string): Promise<void> {
  await signInWithProvider(page, application.url, provider)
  await page.locator('.library-item').first().waitFor()
}

/** Lets the server end the session of the user, and waits until the application has noticed it. */
async function endSession(page: Page, server: TestServer): Promise<void> {
  await server.call('intercept', { url: 'checkSession', times: 1, response: { body: { valid: false } } })
  const guestResponse = page.waitForResponse(/session\/skiplogin/)
  // With a new query, the browser loads the page again, which it would not do for a new hash.
  await page.goto(`${application.url}?${Date.now()}`)
  await guestResponse
}

const openBook = (page: Page) => page.goto(`${application.url}#/the-tall-chair/?paraId=para_4`)

/**
 * Counts the changes on the device that are not marked as sent. The application sends them again after a reload, even
 * if the server already has them.
 */
const countUnsentChanges = (page: Page): Promise<number> =>
  page.evaluate(
    () =>
      new Promise((resolve) => {
        const openRequest = indexedDB.open('waiting-states')
        openRequest.onsuccess = () => {
          const countRequest = openRequest.result.transaction('states').objectStore('states').count()
          countRequest.onsuccess = () => resolve(countRequest.result)
          openRequest.result.close()
        }
      }),
  )

/** Returns the save requests that the server has received since the last call. */
async function consumeSaveRequests(server: TestServer): Promise<string[]> {
  const requests = await server.call('consumeRequests')
  return requests.flatMap(({ url }) => SAVE_REQUESTS.exec(url)?.[0] ?? [])
}

const newTexts = ['A new note', 'A new topic', 'A new quiz']

async function waitForNewTexts(page: Page): Promise<void> {
  for (const text of newTexts) await page.getByText(text).first().waitFor()
}

/** Changes a quiz and an essay task and adds a note. `disconnect` is called before the first change is saved. */
async function changeMaterials(page: Page, disconnect: () => Promise<unknown>): Promise<void> {
  const quiz = page.locator('.quiz', { hasText: 'The reader in the loft' })
  await quiz.getByRole('button', { name: 'Edit' }).click()
  const editor = page.locator('.test-editor')
  const nameField = editor.getByLabel('Name', { exact: true })
  await nameField.fill('A new quiz')
  await disconnect()
  await editor.getByRole('button', { name: 'Save Quiz' }).click()
  await editor.waitFor({ state: 'detached' })

  const task = page.locator('.quiz', { hasText: 'Listening together' })
  await task.getByRole('button', { name: 'Edit' }).click()
  await page.getByLabel("Essay's Topic").fill('A new topic')
  await page.locator('.essay-task-context-menu').getByRole('button', { name: 'Save' }).click()

  await page.locator('.note-after-para').click()
  const menu = page.locator('.para-context-menu')
  await menu.locator('textarea').fill('A new note')
  await menu.getByRole('button', { name: 'Save' }).click()
  await waitForNewTexts(page)
}

test.each([
  ['a connection', false],
  ['the server', true],
])(
  'changes to study materials without %s are sent exactly once after a crash of the browser (another user signs in first: %s)',
  async (missing, hasOtherUser) => {
    profileFolder = await mkdtemp(join(tmpdir(), 'unsent-changes-'))
    const signInPage = await startBrowser()
    const server = await startBackEndForPage(signInPage, application.url)
    // The browser loses the cookie that selects the back end when it ends.
    const backEndCookies = await browser.cookies()
    await server.call('signInSampleUser')
    await server.call('signIn', { id: 'sample-reader', providers: ['study'] })
    await signIn(signInPage, 'study')
    // Closes the browser normally. In a crash, it would lose the new session.
    await browser.close()
    const firstPage = await startBrowser()
    await browser.addCookies(backEndCookies)
    await openBook(firstPage)
    await changeMaterials(firstPage, () =>
      missing === 'a connection'
        ? browser.setOffline(true)
        : server.call('setReachable', { isReachable: false }),
    )
    await crashBrowser(firstPage)

    const page = await startBrowser()
    await browser.addCookies(backEndCookies)
    await browser.clock.install({ time: Date.now() + DAY })
    await server.call('setReachable', { isReachable: true })
    await server.call('consumeRequests')
    if (hasOtherUser) {
      await endSession(page, server)
      await signIn(page, 'other')
      await openBook(page)
      await page.locator('#para_4').waitFor()
      expect(await consumeSaveRequests(server)).toEqual([])
      for (const text of newTexts) expect(await page.getByText(text).count()).toBe(0)
      await endSession(page, server)
      await signIn(page, 'study')
    }
    await openBook(page)
    await waitForNewTexts(page)
    const saveRequests: string[] = []
    await expect
      .poll(async () => saveRequests.push(...(await consumeSaveRequests(server))))
      .toBeGreaterThan(2)
    await expect.poll(() => countUnsentChanges(page)).toBe(0)
    await page.reload()
    await waitForNewTexts(page)
    saveRequests.push(...(await consumeSaveRequests(server)))
    expect(saveRequests.sort()).toEqual(['materials/update', 'persistEssayTask', 'persistTest'])
  },
)
