import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { selectWords } from './support/selectWords'
import { useApplication } from './support/useApplication'

const application = useApplication()
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
const desktop = { viewport: { width: 1400, height: 900 } }

/** Two devices of one person, each with the book open. */
async function openTwice(book: string, profiles: [BrowserContextOptions, BrowserContextOptions]) {
  const provider = `pair${crypto.randomUUID().slice(0, 8)}`
  const devices = profiles.map(async (profile) => {
    const page = await application.newPage(profile)
    const returnURI = encodeURIComponent(application.address)
    await page.goto(`${application.address}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
    await page.locator('.library-item').first().waitFor()
    await page.goto(`${application.address}#/${book}/`)
    await page.locator('.annotation-sidebar').first().waitFor({ state: 'attached' })
    return page
  })
  return (await Promise.all(devices)) as [Page, Page]
}

const marks = (page: Page) => page.locator('[data-annotation-id]')
const readMarks = async (page: Page): Promise<string> => (await marks(page).allTextContents()).join('')

test('a highlight stays, reaches the other device, and is gone from both when it is deleted there', async () => {
  const [one, two] = await openTwice('the-tall-chair', [desktop, phone])
  await selectWords(one, '#para_2', 'the morning that')
  await one.locator('.context-menu .active-category').click()
  await expect.poll(() => readMarks(two)).toBe('the morning that')
  await one.reload()
  await expect.poll(() => readMarks(one)).toBe('the morning that')

  await marks(two).first().tap()
  await two.locator('.ann-info-popup .btn-delete').tap()
  await expect.poll(() => marks(two).count()).toBe(0)
  await expect.poll(() => marks(one).count()).toBe(0)
})

test('a quote is copied with its source and a link that opens the book at its words', async () => {
  const [page, guest] = await openTwice('the-tall-chair', [desktop, phone])
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.route('**/server/link/', (route) => route.abort())
  await selectWords(page, '#para_2', 'forty people')
  const copy = page.locator('.context-menu').getByRole('button', { name: 'Copy', exact: true })
  await copy.click()
  const read = () => page.evaluate(() => navigator.clipboard.readText())
  await expect.poll(read).toContain('forty people\n    \nLinnet Arkwell, "The Tall Chair", 2\n    \nhttp')
  expect(await read()).not.toContain('/link/')

  await page.unroute('**/server/link/')
  await selectWords(page, '#para_3', 'hands were')
  await copy.click()
  await expect.poll(read).toContain('/link/')
  const [link = ''] = (await read()).split('\n').slice(-1)
  await guest.goto(link)
  await guest.locator('#para_3').waitFor()
})
