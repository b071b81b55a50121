import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openTwice } from './support/openTwice'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

const desktop = { viewport: { width: 1400, height: 900 } }

/** The first line that is in sight. */
const getPlace = async (page: Page): Promise<string | undefined> =>
  (await page.locator('.book-scroll-block').getAttribute('data-reading-area'))?.split('--')[0]

async function jumpToMiddle(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Show Progress Bar' }).click()
  const line = await page.locator('.slider-container').boundingBox()
  // The book may still be on its way when the bar is there.
  await expect
    .poll(async () => {
      await page.mouse.click((line?.x ?? 0) + (line?.width ?? 0) / 2, (line?.y ?? 0) + 4)
      return page.locator('.current-progress').textContent()
    })
    .toMatch(/^(49|50)%$/)
}

const leave = (page: Page): Promise<void> => page.getByRole('button', { name: 'Library' }).first().click()
const open = (page: Page): Promise<void> => page.getByRole('link', { name: 'The Tall Chair' }).first().click()

test.each([
  ['phone', phone],
  ['desktop', desktop],
])('who comes back to a book finds his place, and how far he is (%s)', async (_device, profile) => {
  const page = await application.open('#/the-tall-chair/', profile)
  await jumpToMiddle(page)
  expect(await page.getByRole('button', { name: 'Hide Progress Bar' }).isVisible()).toBe(true)

  const place = await getPlace(page)
  await leave(page)
  await open(page)
  await expect.poll(() => getPlace(page)).toBe(place)
  await page.reload()
  await expect.poll(() => getPlace(page)).toBe(place)
})

test('a book opens where it was read last, on whichever device, and a link leads to its own place', async () => {
  const [first, second] = await openTwice(application, 'the-tall-chair', [desktop, desktop])
  // It keeps an older place.
  await leave(second)
  await second.locator('.library-item').first().waitFor()
  await jumpToMiddle(first)
  const place = await getPlace(first)
  await leave(first)
  await open(second)
  await expect.poll(() => getPlace(second)).toBe(place)

  await first.goto(`${application.address}#/the-tall-chair/?paraId=para_7`)
  await expect.poll(() => getPlace(first)).toMatch(/^7\./)
})
