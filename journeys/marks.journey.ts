/*
 * Checks highlights and copied quotes with two pages that are open at the same book. In the first
 * test, a change made on one device must show up on the other, in both directions. In the second,
 * a quote is copied with and without a working link service, and the guest then opens the copied
 * link. The order of the profiles given to `openTwice` decides which page is which.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openTwice } from './support/openTwice'
import { selectWords } from './support/selectWords'
import { useApplication } from './support/useApplication'

const application = useApplication()
/**
 * `hasTouch` is required for `tap()`.
 */
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
const desktop = { viewport: { width: 1400, height: 900 } }

const marks = (page: Page) => page.locator('[data-annotation-id]')
/**
 * One highlight can consist of several elements, so their texts are joined before the comparison.
 */
const readMarks = async (page: Page): Promise<string> => (await marks(page).allTextContents()).join('')

test('a highlight stays, reaches the other device, and is gone from both when it is deleted there', async () => {
  const [one, two] = await openTwice(application, 'the-tall-chair', [desktop, phone])
  await selectWords(one, '#para_2', 'the morning that')
  await one.locator('.context-menu .active-category').click()
  await expect.poll(() => readMarks(two)).toBe('the morning that')
  // After a reload, the highlight can no longer come from the memory of the page.
  await one.reload()
  await expect.poll(() => readMarks(one)).toBe('the morning that')

  await marks(two).first().tap()
  await two.locator('.ann-info-popup .btn-delete').tap()
  await expect.poll(() => marks(two).count()).toBe(0)
  await expect.poll(() => marks(one).count()).toBe(0)
})

test('a quote is copied with its source and a link that opens the book at its words', async () => {
  const [page, guest] = await openTwice(application, 'the-tall-chair', [desktop, phone])
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  // Makes the request for a short link fail. The quote must then still end with a link, but with
  // one that does not contain `/link/`.
  await page.route('**/server/link/', (route) => route.abort())
  await selectWords(page, '#para_2', 'forty people')
  const copy = page.locator('.context-menu').getByRole('button', { name: 'Copy', exact: true })
  await copy.click()
  const read = () => page.evaluate(() => navigator.clipboard.readText())
  await expect.poll(read).toContain('forty people\n    \nLinnet Arkwell, "The Tall Chair", 2\n    \nhttp')
  expect(await read()).not.toContain('/link/')

  // From here on the request gets through, and the copied link must be a short one.
  await page.unroute('**/server/link/')
  await selectWords(page, '#para_3', 'hands were')
  await copy.click()
  await expect.poll(read).toContain('/link/')
  // The link is the last line of the copied text.
  const [link = ''] = (await read()).split('\n').slice(-1)
  await guest.goto(link)
  await guest.locator('#para_3').waitFor()
})
