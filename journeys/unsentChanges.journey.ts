import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { afterEach, expect, test } from 'vitest'
import type { ReceivedRequest } from '../sample/server/testing/Interception'
import { findBrowser } from '../browser.mjs'
import { useApplication } from './support/useApplication'

const application = useApplication()
const day = 24 * 60 * 60 * 1000
const changes = /materials\/update|persistEssayTask|persistTest/

let profile: string
let browser: BrowserContext

afterEach(async () => {
  await browser.close()
  await rm(profile, { recursive: true, force: true, maxRetries: 5 })
})

async function startBrowser(): Promise<Page> {
  browser = await chromium.launchPersistentContext(profile, {
    executablePath: findBrowser(),
    locale: 'en-US',
  })
  browser.setDefaultTimeout(120_000)
  await browser.addInitScript(() => localStorage.setItem('popupClosed', 'true'))
  return browser.pages()[0] ?? browser.newPage()
}

/** Nothing is told to the page, and nothing is tidied up. */
async function killBrowser(page: Page): Promise<void> {
  const ended = browser.waitForEvent('close')
  const session = await browser.newCDPSession(page)
  session.send('Browser.crash').catch(() => undefined)
  await ended
}

async function callServer<T = unknown>(page: Page, action: string, data: object = {}): Promise<T> {
  const answer = await page.request.post(`${application.url}server/test/${action}`, { data })
  return (await answer.json()) as T
}

async function signIn(page: Page, provider: string): Promise<void> {
  const returnURI = encodeURIComponent(application.url)
  await page.goto(`${application.url}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
  await page.locator('.library-item').first().waitFor()
}

/** The server does not know it any more. */
async function loseSession(page: Page): Promise<void> {
  const interception = { url: 'checkSession', times: 1, response: { body: { valid: false } } }
  await callServer(page, 'intercept', interception)
  const isSignedOut = page.waitForResponse(/session\/skiplogin/)
  await page.goto(`${application.url}?${Date.now()}`)
  await isSignedOut
}

const openBook = (page: Page) => page.goto(`${application.url}#/the-tall-chair/?paraId=para_4`)

/** What the server has taken is sent again by whoever leaves before the answer is noted. */
const countWaiting = (page: Page): Promise<number> =>
  page.evaluate(
    () =>
      new Promise((resolve) => {
        const opening = indexedDB.open('waiting-states')
        opening.onsuccess = () => {
          const counting = opening.result.transaction('states').objectStore('states').count()
          counting.onsuccess = () => resolve(counting.result)
          opening.result.close()
        }
      }),
  )

async function listSentChanges(page: Page): Promise<string[]> {
  const requests = await callServer<ReceivedRequest[]>(page, 'consumeRequests')
  return requests.flatMap(({ url }) => changes.exec(url)?.[0] ?? [])
}

const newTexts = ['A new note', 'A new topic', 'A new quiz']

async function changeMaterials(page: Page, disconnect: () => Promise<unknown>): Promise<void> {
  const quiz = page.locator('.quiz', { hasText: 'The reader in the loft' })
  await quiz.getByRole('button', { name: 'Edit' }).click()
  const editor = page.locator('.test-editor')
  const name = editor.getByLabel('Name', { exact: true })
  await name.fill('A new quiz')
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
  for (const text of newTexts) await page.getByText(text).first().waitFor()
}

test.each([
  { missing: 'network', isOtherBetween: false },
  { missing: 'server', isOtherBetween: true },
])(
  'a note, a task and a quiz that were changed without the $missing survive the browser, and are sent once',
  async ({ missing, isOtherBetween }) => {
    profile = await mkdtemp(join(tmpdir(), 'waiting-'))
    const door = await startBrowser()
    const value = await callServer<string>(door, 'startNewBackEnd')
    const room = { name: 'sample-server', value, url: application.url }
    await callServer(door, 'signInSampleUser')
    await callServer(door, 'signIn', { id: 'sample-reader', providers: ['study'] })
    await signIn(door, 'study')
    // A browser that is killed forgets who has signed in a few seconds before.
    await browser.close()
    const first = await startBrowser()
    await browser.addCookies([room])
    await openBook(first)
    await changeMaterials(first, () =>
      missing === 'network'
        ? browser.setOffline(true)
        : callServer(first, 'setReachable', { isReachable: false }),
    )
    await killBrowser(first)

    const page = await startBrowser()
    await browser.addCookies([room])
    await browser.clock.install({ time: Date.now() + day })
    await callServer(page, 'setReachable', { isReachable: true })
    await callServer(page, 'consumeRequests')
    if (isOtherBetween) {
      await loseSession(page)
      await signIn(page, 'somebody')
      await openBook(page)
      await page.locator('#para_4').waitFor()
      expect(await listSentChanges(page)).toEqual([])
      for (const text of newTexts) expect(await page.getByText(text).count()).toBe(0)
      await loseSession(page)
      await signIn(page, 'study')
    }
    await openBook(page)
    for (const text of newTexts) await page.getByText(text).first().waitFor()
    const sent: string[] = []
    await expect.poll(async () => sent.push(...(await listSentChanges(page)))).toBeGreaterThan(2)
    await expect.poll(() => countWaiting(page)).toBe(0)
    await page.reload()
    for (const text of newTexts) await page.getByText(text).first().waitFor()
    sent.push(...(await listSentChanges(page)))
    expect(sent.sort()).toEqual(['materials/update', 'persistEssayTask', 'persistTest'])
  },
)
