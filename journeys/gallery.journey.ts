import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useTestPage } from './support/useTestPage'

const gallery = useTestPage('gallery')

async function openGallery(page: Page, look = ''): Promise<void> {
  await page.goto(`${gallery.url}?${look}`)
  await page.locator('.gallery section').first().waitFor()
}

const looks = ['qor', 'vorla'].flatMap((brand) =>
  ['LIGHT', 'SEPIA', 'NIGHT'].flatMap((theme) =>
    ['en', 'fa'].map((language) => `brand=${brand}&theme=${theme}&language=${language}`),
  ),
)

test.each(looks)('every control fits into the window: %s', async (look) => {
  const page = await (await gallery.browser.newContext()).newPage()
  const complaints: string[] = []
  page.on('pageerror', (error) => complaints.push(error.message))
  page.on('console', (message) => {
    const isNotice = message.text().startsWith('[intlify] This project is using Custom Message Compiler')
    if (['warning', 'error'].includes(message.type()) && !isNotice) complaints.push(message.text())
  })
  await openGallery(page, look)
  for (const width of [360, 1000, 1400]) {
    await page.setViewportSize({ width, height: 700 })
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(width)
  }
  const ring = page.locator('.v-progress-circular svg')
  expect(await ring.evaluate(({ clientWidth }) => clientWidth)).toBe(64)
  expect(complaints).toEqual([])
  await page.context().close()
})

test.each(['America/Los_Angeles', 'Pacific/Auckland'])('a day is the same day in %s', async (timezoneId) => {
  // A busy machine may let the picker glide or scroll away between the two halves of a press.
  const still = { reducedMotion: 'reduce', viewport: { width: 1000, height: 2000 } } as const
  const page = await (await gallery.browser.newContext({ timezoneId, ...still })).newPage()
  await openGallery(page)
  const field = page.getByLabel('Day')
  await field.click()
  await page.getByRole('button', { name: /March 7/ }).click()
  await expect.poll(() => field.inputValue()).toBe('03/07/2024')
  await expect.poll(() => page.getByTestId('day').innerText()).toBe(String(Date.UTC(2024, 2, 7)))
  await page.context().close()
})
