import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { getTestServer } from '../sample/server/testing/getTestServer'
import { countPlayingAudio } from './support/countPlayingAudio'
import { phone } from './support/phone'
import { signInNewUser } from './support/signInNewUser'
import { useApplication } from './support/useApplication'

const application = useApplication()
const title = 'The Tall Chair'

/** A new user whose application is kept on the device. */
async function signIn(profile: BrowserContextOptions): Promise<Page> {
  const page = await application.newPage({ serviceWorkers: 'allow', ...profile })
  await signInNewUser(page, application.url)
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  return page
}

const openBook = (page: Page) =>
  page.locator('.library-item', { hasText: title }).last().locator('img').first().click()
const control = (page: Page, label: string) => page.locator('.downloader-button', { hasText: label })

async function reopenOffline(page: Page): Promise<Page> {
  const context = page.context()
  await page.close()
  await context.setOffline(true)
  const next = await context.newPage()
  await next.goto(application.url)
  await next.locator('.library-item').first().waitFor()
  return next
}

test.each([
  ['a phone', phone],
  ['a desktop', { viewport: { width: 1400, height: 900 } }],
])(
  'on %s a book is saved through a broken network, read and heard without one, and removed',
  async (_, profile) => {
    const online = await signIn(profile)
    await openBook(online)
    await control(online, 'Save for offline').click()
    await online.waitForFunction(() => {
      const bar = document.querySelector<HTMLElement>('.downloader-progress')
      return Number.parseFloat(bar?.style.width ?? '0') > 15
    })
    await online.context().setOffline(true)
    await control(online, 'Paused').waitFor()
    await online.context().setOffline(false)
    await control(online, 'Remove').waitFor()

    const page = await reopenOffline(online)
    await expect.poll(() => page.locator('.download-cloud').count()).toBeGreaterThan(0)
    await openBook(page)
    await page.locator('#para_2').waitFor()
    await page.locator('.meta-play-button').click()
    await expect.poll(() => countPlayingAudio(page)).toBe(1)
    await page.goto(`${application.url}#/savedForOffline/`)
    const saved = page.locator('.saved-for-offline li')
    await saved.first().waitFor()
    expect(await saved.allInnerTexts()).toEqual([expect.stringContaining(title)])
    await saved.first().getByRole('button').click()
    await page.locator('.nothing-saved').waitFor()
    await page.goto(`${application.url}#/library/`)
    await page.locator('.library-item').first().waitFor()
    await expect.poll(() => page.locator('.download-cloud').count()).toBe(0)
    await page.context().close()
  },
)

test('who saves a book on the first visit can close the tab at once, and follow a link to it offline', async () => {
  const online = await application.newPage({ serviceWorkers: 'allow' })
  // Nobody but the worker asks for this file, which then has to begin again.
  await online.context().route(/assets\/DeleteAccountPage/, (route) => route.abort(), { times: 1 })
  await signInNewUser(online, application.url)
  await online.goto(`${application.url}#/the-night-baker/`)
  await control(online, 'Save for offline').click()
  await control(online, 'Remove').waitFor()

  const page = await reopenOffline(online)
  await page.goto(`${application.url}the-night-baker/?uid=7&paraId=para_5`)
  await page.getByText('The baker ties her apron on').waitFor()
  await page.context().close()
})

test('when an update ends, one stays where one reads: the new words stand where the old ones stood', async () => {
  const server = getTestServer(application.url.replace(/\/$/, ''))
  const book = { id: 'reprinted', title: 'Reprinted', words: 3000, chapters: 3, isListed: true }
  await server.call('addBook', book)
  const page = await signIn({ viewport: { width: 1400, height: 900 } })
  await page.goto(`${application.url}#/reprinted/`)
  await control(page, 'Save for offline').click()
  await control(page, 'Remove').waitFor()

  await server.call('addBook', { ...book, changedParagraphs: [139] })
  await page.reload()
  await control(page, 'Update').waitFor()
  await server.call('intercept', { url: '.html', hold: true })
  await control(page, 'Update').click()
  await control(page, 'Cancel').waitFor()
  const last = page.locator('#para_139')
  await page.keyboard.press('End')
  await last.waitFor()
  expect(await last.innerText()).not.toContain('New version')
  await server.call('stopIntercepting')
  await expect.poll(() => last.innerText()).toContain('New version')

  await server.call('addBook', { ...book, changedParagraphs: [2] })
  await page.reload()
  await last.waitFor()
  await page.keyboard.press('Home')
  await control(page, 'Update').click()
  await page.locator('#para_2', { hasText: 'New version' }).waitFor()
  await page.context().close()
})
