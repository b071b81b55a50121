import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useTestPage } from './support/useTestPage'

const gallery = useTestPage('gallery')

/** `appearance` is the query of the URL, see `mountPage`. */
async function openGallery(page: Page, appearance = ''): Promise<void> {
  await page.goto(`${gallery.url}?${appearance}`)
  await page.locator('.gallery section').first().waitFor()
}

const appearances = ['qor', 'vorla'].flatMap((brand) =>
  ['LIGHT', 'SEPIA', 'NIGHT'].flatMap((theme) =>
    ['en', 'fa'].map((language) => `brand=${brand}&theme=${theme}&language=${language}`),
  ),
)

test.each(appearances)('all controls fit into the window and log no warnings: %s', async (appearance) => {
  const page = await (await gallery.browser.newContext()).newPage()
  const warnings: string[] = []
  page.on('pageerror', (error) => warnings.push(error.message))
  page.on('console', (message) => {
    const isNotice = message.text().startsWith('[intlify] This project is using Custom Message Compiler')
    if (['warning', 'error'].includes(message.type()) && !isNotice) warnings.push(message.text())
  })
  await openGallery(page, appearance)
  for (const width of [360, 1000, 1400]) {
    await page.setViewportSize({ width, height: 700 })
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(width)
  }
  const progressCircle = page.locator('.v-progress-circular svg')
  expect(await progressCircle.evaluate(({ clientWidth }) => clientWidth)).toBe(64)
  expect(warnings).toEqual([])
  await page.context().close()
})

test.each(['America/Los_Angeles', 'Pacific/Auckland'])(
  'the date picker returns the chosen day in the time zone %s',
  async (timezoneId) => {
    // The date picker must not move between pressing and releasing the mouse button, which a busy machine can delay.
    const contextOptions = { reducedMotion: 'reduce', viewport: { width: 1000, height: 2000 } } as const
    const page = await (await gallery.browser.newContext({ timezoneId, ...contextOptions })).newPage()
    await openGallery(page)
    const field = page.getByLabel('Day')
    await field.click()
    await page.getByRole('button', { name: /March 7/ }).click()
    await expect.poll(() => field.inputValue()).toBe('03/07/2024')
    await expect.poll(() => page.getByTestId('day').innerText()).toBe(String(Date.UTC(2024, 2, 7)))
    await page.context().close()
  },
)
