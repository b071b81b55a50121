import { expect, test } from 'vitest'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

test.each([
  ['phone', phone],
  ['desktop', { viewport: { width: 1400, height: 900 } }],
])('who comes back to a book finds his place, and how far he is (%s)', async (_device, profile) => {
  const page = await application.open('#/the-tall-chair/', profile)
  const getReadingArea = () => page.locator('.book-scroll-block').getAttribute('data-reading-area')
  const percentage = page.locator('.current-progress')
  await page.getByRole('button', { name: 'Show Progress Bar' }).click()
  const line = await page.locator('.slider-container').boundingBox()
  // The book may still be on its way when the bar is there.
  await expect
    .poll(async () => {
      await page.mouse.click((line?.x ?? 0) + (line?.width ?? 0) / 2, (line?.y ?? 0) + 4)
      return percentage.textContent()
    })
    .toMatch(/^(49|50)%$/)
  expect(await page.getByRole('button', { name: 'Hide Progress Bar' }).isVisible()).toBe(true)

  const place = (await getReadingArea())?.split('--')[0]
  await page.getByRole('button', { name: 'Library' }).first().click()
  await page.getByRole('link', { name: 'The Tall Chair' }).first().click()
  await expect.poll(async () => (await getReadingArea())?.split('--')[0]).toBe(place)
  await page.reload()
  await expect.poll(async () => (await getReadingArea())?.split('--')[0]).toBe(place)
})
