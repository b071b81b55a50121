import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { countPlayingAudio } from './support/countPlayingAudio'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

const FRAME = '.excerpt-frame'
const BAND = '.scrubber .highlighter'

/** The paragraph that is read, by the sound that is heard. */
const getSpoken = (page: Page): Promise<string | undefined> =>
  page.evaluate(() => [...document.querySelectorAll('audio')].find(({ paused }) => !paused)?.dataset.paraId)

/** Where the voice is in its sound, in seconds. */
const getTime = (page: Page): Promise<number> =>
  page.evaluate(
    () => [...document.querySelectorAll('audio')].find(({ paused }) => !paused)?.currentTime ?? NaN,
  )

/** How far the light has come in its line. */
const getLight = (page: Page): Promise<number> =>
  page.locator(BAND).evaluate((word) => word.getBoundingClientRect().width)

test.each([
  ['phone', phone],
  ['desktop', { viewport: { width: 1400, height: 900 } }],
])('a visitor hears an example, signs up and goes in (%s)', async (_device, profile) => {
  const page = await application.open('', profile)
  await page.locator('.application-toolbar').getByRole('button', { name: 'About' }).click()
  await page.getByRole('heading', { name: 'How does narrated reading work?' }).scrollIntoViewIfNeeded()
  const play = page.getByRole('button', { name: 'Play example' })
  await play.click()
  await expect.poll(() => getSpoken(page)).toBe('para_5')
  const first = await getLight(page)
  await expect.poll(() => getLight(page)).not.toBe(first)
  const start = await getTime(page)
  await expect.poll(() => getTime(page)).toBeGreaterThan(start + 3)
  await play.click()
  await expect.poll(() => getTime(page)).toBeLessThan(start + 3)

  await page.getByRole('button', { name: 'Sign up for free' }).first().click()
  await page.locator('.popup-connect').getByRole('button', { name: 'Google' }).click()
  await page.getByText('Remind me later').click()
  const library = page.getByRole('button', { name: 'Open library' })
  await expect.poll(() => library.count()).toBe(2)
  expect(page.url()).toContain('#/about/')

  await play.click()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  await library.first().click()
  await page.locator('.library-view').waitFor()
  expect(await countPlayingAudio(page)).toBe(0)
  await page.context().close()
})

test('in a low window the example goes on where it was paused', async () => {
  const page = await application.open('#/about/', { viewport: { width: 1366, height: 657 } })
  await page.getByRole('button', { name: 'Play example' }).click()
  await expect.poll(() => getSpoken(page)).toBe('para_5')
  const button = page.locator(`${FRAME} #fab`)
  await button.click()
  await expect.poll(() => countPlayingAudio(page)).toBe(0)
  await button.click()
  await expect.poll(() => getSpoken(page)).toBe('para_5')
  await page.context().close()
})

test('left alone, the example ends with its last paragraph', async () => {
  const page = await application.newPage()
  await page.addInitScript(() => {
    const settings = { $groupName: 'AudioSettings', 'the-tall-chair': 190 }
    localStorage.setItem('AudioSettings_AudioSettings', JSON.stringify(settings))
  })
  await page.goto(`${application.url}#/about/`)
  await page.getByRole('button', { name: 'Play example' }).click()
  await expect.poll(() => getSpoken(page), { timeout: 60_000 }).toBe('para_8')
  await expect.poll(() => countPlayingAudio(page), { timeout: 60_000 }).toBe(0)
  await page.locator(BAND).waitFor({ state: 'detached' })
  await page.context().close()
})

test('a late answer for the first page changes nothing in the book that was opened meanwhile', async () => {
  const page = await application.newPage()
  const held: (() => void)[] = []
  await page.route(/getPublicationsCountByCategories|studyGuidesView/, async (route) => {
    await new Promise<void>((resolve) => held.push(resolve))
    await route.continue()
  })
  await page.goto(`${application.url}#/about/`)
  await page.getByRole('button', { name: 'Sign up for free' }).first().waitFor()
  await expect.poll(() => held.length).toBeGreaterThan(1)
  await page.goto(`${application.url}#/library/`)
  held.splice(0).forEach((letGo) => letGo())
  await page.goto(`${application.url}#/the-weather-library/`)
  await page.locator('#para_1').waitFor()
  expect(await page.locator(FRAME).count()).toBe(0)
  await page.locator('.progress-toolbar').waitFor()
  await page.context().close()
})
