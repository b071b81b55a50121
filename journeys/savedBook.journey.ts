import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { countPlayingAudio } from './support/countPlayingAudio'
import { desktop } from './support/desktop'
import { phone } from './support/phone'
import { signInNewUser } from './support/signInNewUser'
import { useApplication } from './support/useApplication'

const application = useApplication()
const title = 'The Tall Chair'

/** Signs in a new user, and waits until the service worker can open the application offline. */
async function signInWithServiceWorker(profile: BrowserContextOptions): Promise<Page> {
  const page = await application.newPage({ serviceWorkers: 'allow', ...profile })
  await signInNewUser(page, application.url)
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  return page
}

const openBook = (page: Page) =>
  page.locator('.library-item', { hasText: title }).last().locator('img').first().click()
const getDownloadButton = (page: Page, label: string) =>
  page.locator('.downloader-button', { hasText: label })

/** Closes the page, and opens the application again without a connection. */
async function reopenOffline(page: Page): Promise<Page> {
  const context = page.context()
  await page.close()
  await context.setOffline(true)
  const newPage = await context.newPage()
  await newPage.goto(application.url)
  await newPage.locator('.library-item').first().waitFor()
  return newPage
}

test.each([
  ['a phone', phone],
  ['a desktop', desktop],
])(
  'on %s, a book can be downloaded with an interruption, then read and played offline, and removed',
  async (_device, profile) => {
    const onlinePage = await signInWithServiceWorker(profile)
    await openBook(onlinePage)
    await getDownloadButton(onlinePage, 'Save for offline').click()
    await onlinePage.waitForFunction(() => {
      const bar = document.querySelector<HTMLElement>('.downloader-progress')
      return Number.parseFloat(bar?.style.width ?? '0') > 15
    })
    await onlinePage.context().setOffline(true)
    await getDownloadButton(onlinePage, 'Paused').waitFor()
    await onlinePage.context().setOffline(false)
    await getDownloadButton(onlinePage, 'Remove').waitFor()

    const page = await reopenOffline(onlinePage)
    await expect.poll(() => page.locator('.download-cloud').count()).toBeGreaterThan(0)
    await openBook(page)
    await page.locator('#para_2').waitFor()
    await page.locator('.meta-play-button').click()
    await expect.poll(() => countPlayingAudio(page)).toBe(1)
    await page.goto(`${application.url}#/savedForOffline/`)
    const savedBooks = page.locator('.saved-for-offline li')
    await savedBooks.first().waitFor()
    expect(await savedBooks.allInnerTexts()).toEqual([expect.stringContaining(title)])
    await savedBooks.first().getByRole('button').click()
    await page.locator('.nothing-saved').waitFor()
    await page.goto(`${application.url}#/library/`)
    await page.locator('.library-item').first().waitFor()
    await expect.poll(() => page.locator('.download-cloud').count()).toBe(0)
    await page.context().close()
  },
)

test('a book that was downloaded during the first visit opens offline, also with a link', async () => {
  const onlinePage = await application.newPage({ serviceWorkers: 'allow' })
  // Only the service worker requests this file. After the error, the worker has to start its installation again.
  await onlinePage.context().route(/assets\/DeleteAccountPage/, (route) => route.abort(), { times: 1 })
  await signInNewUser(onlinePage, application.url)
  await onlinePage.goto(`${application.url}#/the-night-baker/`)
  await getDownloadButton(onlinePage, 'Save for offline').click()
  await getDownloadButton(onlinePage, 'Remove').waitFor()

  const page = await reopenOffline(onlinePage)
  await page.goto(`${application.url}the-night-baker/?uid=7&paraId=para_5`)
  await page.getByText('The baker ties her apron on').waitFor()
  await page.context().close()
})

test('an update of a downloaded book replaces its text without moving the reading position', async () => {
  const { server } = application
  const book = { id: 'reprinted', title: 'Reprinted', words: 3000, chapters: 3, isListed: true }
  await server.call('addBook', book)
  const page = await signInWithServiceWorker(desktop)
  await page.goto(`${application.url}#/reprinted/`)
  await getDownloadButton(page, 'Save for offline').click()
  await getDownloadButton(page, 'Remove').waitFor()

  await server.call('addBook', { ...book, changedParagraphs: [139] })
  await page.reload()
  await getDownloadButton(page, 'Update').waitFor()
  await server.call('intercept', { url: '.html', hold: true })
  await getDownloadButton(page, 'Update').click()
  await getDownloadButton(page, 'Cancel').waitFor()
  const lastParagraph = page.locator('#para_139')
  await page.keyboard.press('End')
  await lastParagraph.waitFor()
  expect(await lastParagraph.innerText()).not.toContain('New version')
  await server.call('stopIntercepting')
  await expect.poll(() => lastParagraph.innerText()).toContain('New version')

  await server.call('addBook', { ...book, changedParagraphs: [2] })
  await page.reload()
  await lastParagraph.waitFor()
  await page.keyboard.press('Home')
  await getDownloadButton(page, 'Update').click()
  await page.locator('#para_2', { hasText: 'New version' }).waitFor()
  expect(await page.evaluate(() => scrollY)).toBe(0)
  await page.context().close()
})
