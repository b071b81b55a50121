import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { testServer } from '../sample/server/testing/testServer'
import { useApplication } from './support/useApplication'

const application = useApplication()
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
const desktop = { viewport: { width: 1400, height: 900 } }

/** Two devices of one person, each with the book open. */
async function openTwice(book: string, profiles: [BrowserContextOptions, BrowserContextOptions]) {
  const { origin } = new URL(application.address)
  const value = await testServer(origin).freshServer()
  const devices = profiles.map(async (profile) => {
    const page = await application.newPage(profile)
    await page.context().addCookies([{ name: 'sample-server', value, url: origin }])
    const returnURI = encodeURIComponent(application.address)
    await page.goto(`${application.address}server/rest/oauth?provider=pair&returnURI=${returnURI}`)
    await page.locator('.library-item').first().waitFor()
    await page.goto(`${application.address}#/${book}/`)
    await page.locator('.annotation-sidebar').first().waitFor({ state: 'attached' })
    return page
  })
  return { server: testServer(origin, value), devices: (await Promise.all(devices)) as [Page, Page] }
}

const marks = (page: Page) => page.locator('[data-annotation-id]')

/** Drags over the first words of a paragraph. */
async function selectWords(page: Page, paragraph: string, count: number): Promise<void> {
  const words = page.locator(`${paragraph} [data-wi]`)
  await words.first().scrollIntoViewIfNeeded()
  const [first, last] = [await words.first().boundingBox(), await words.nth(count - 1).boundingBox()]
  if (!first || !last) throw new Error('The words are not drawn')
  const middle = (box: typeof first) => [box.x + box.width / 2, box.y + box.height / 2] as const
  await page.mouse.move(...middle(first))
  await page.mouse.down()
  // A press becomes a selection once it has lasted.
  await page.waitForFunction(() => document.querySelector('.selection, .start-border') !== null)
  await page.mouse.move(...middle(last), { steps: 4 })
  await page.mouse.up()
}

test('a highlight stays, reaches the other device, and is gone from both when it is deleted there', async () => {
  const { devices } = await openTwice('the-tall-chair', [desktop, phone])
  const [one, two] = devices
  await selectWords(one, '#para_2', 3)
  await one.getByText('Highlight', { exact: true }).click()
  await marks(one).first().waitFor()
  const words = (await marks(one).allTextContents()).join('')
  expect(words.trim().split(/\s+/)).toHaveLength(3)

  await marks(two).first().waitFor()
  expect((await marks(two).allTextContents()).join('')).toBe(words)
  await one.reload()
  await marks(one).first().waitFor()

  await marks(two).first().tap()
  await two.locator('.ann-info-popup .btn-delete').tap()
  await expect.poll(() => marks(two).count()).toBe(0)
  await expect.poll(() => marks(one).count()).toBe(0)
})
