/*
 * Drives the About page in a real browser: playing the example, pausing it, letting it run out,
 * signing up from it, and leaving while its data is still loading. The tests share one application
 * but work in separate pages, and their last step closes the browser context. Small helpers read
 * the state of the `<audio>` elements and of the highlight straight from the DOM. Those values
 * change while the narration runs, so the tests mostly poll them until they reach the expected
 * state.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { countPlayingAudio } from './support/countPlayingAudio'
import { desktop } from './support/desktop'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** The part of the About page that shows some paragraphs of a book and plays them. */
const EXAMPLE = '.excerpt-frame'
/** Covers the words of the current line that were already spoken. */
const HIGHLIGHT = '.scrubber .highlighter'

/**
 * Gives `undefined` while no audio plays, for instance between two paragraphs, so a poll simply
 * tries again.
 */
const getPlayingParaId = (page: Page): Promise<string | undefined> =>
  page.evaluate(() => [...document.querySelectorAll('audio')].find(({ paused }) => !paused)?.dataset.paraId)

/** Returns the time in the audio of the paragraph, in seconds. */
const getAudioTime = (page: Page): Promise<number> =>
  page.evaluate(
    () => [...document.querySelectorAll('audio')].find(({ paused }) => !paused)?.currentTime ?? NaN,
  )

const getHighlightWidth = (page: Page): Promise<number> =>
  page.locator(HIGHLIGHT).evaluate((element) => element.getBoundingClientRect().width)

test.each([
  ['phone', phone],
  ['desktop', desktop],
])(
  'on the About page, a visitor can play the example, sign up and open the library (%s)',
  async (_device, profile) => {
    const page = await application.open('', profile)
    await page.locator('.application-toolbar').getByRole('button', { name: 'About' }).click()
    await page.getByRole('heading', { name: 'How does narrated reading work?' }).scrollIntoViewIfNeeded()
    const playButton = page.getByRole('button', { name: 'Play example' })
    await playButton.click()
    await expect.poll(() => getPlayingParaId(page)).toBe('para_5')
    // The width is sampled once and then polled until it differs. This proves that the highlight
    // moves, without relying on a certain size.
    const width = await getHighlightWidth(page)
    await expect.poll(() => getHighlightWidth(page)).not.toBe(width)
    const startTime = await getAudioTime(page)
    // If nothing plays, the time is NaN, which is neither greater nor less than a number, so the
    // poll goes on. Passing this limit first gives the later check its meaning: with a start at
    // 1.2 s, the audio must get beyond 4.2 s before a drop below 4.2 s can prove a restart.
    await expect.poll(() => getAudioTime(page)).toBeGreaterThan(startTime + 3)
    // Another click plays the example from the beginning.
    await playButton.click()
    await expect.poll(() => getAudioTime(page)).toBeLessThan(startTime + 3)

    await page.getByRole('button', { name: 'Sign up for free' }).first().click()
    await page.locator('.popup-connect').getByRole('button', { name: 'Google' }).click()
    await page.getByText('Remind me later').click()
    const libraryButtons = page.getByRole('button', { name: 'Open library' })
    await expect.poll(() => libraryButtons.count()).toBe(2)
    // Signing up must leave the visitor on the About page. Just the buttons change.
    expect(page.url()).toContain('#/about/')

    // Audio has to be playing before the library opens. Otherwise the count of 0 below would prove
    // nothing.
    await playButton.click()
    await expect.poll(() => countPlayingAudio(page)).toBe(1)
    await libraryButtons.first().click()
    await page.locator('.library-view').waitFor()
    expect(await countPlayingAudio(page)).toBe(0)
    await page.context().close()
  },
)

test('in a low window, the example on the About page continues with the paragraph at which it was paused', async () => {
  const page = await application.open('#/about/', { viewport: { width: 1366, height: 657 } })
  await page.getByRole('button', { name: 'Play example' }).click()
  await expect.poll(() => getPlayingParaId(page)).toBe('para_5')
  const button = page.locator(`${EXAMPLE} #fab`)
  // The same button pauses and resumes, so the first click must have taken effect before the
  // second one.
  await button.click()
  await expect.poll(() => countPlayingAudio(page)).toBe(0)
  await button.click()
  await expect.poll(() => getPlayingParaId(page)).toBe('para_5')
  await page.context().close()
})

test('on the About page, the narration of the example text stops after the last paragraph', async () => {
  const page = await application.newPage()
  // An init script runs before the scripts of the page, so the setting is in place when the
  // application starts. It must be added before `goto`.
  await page.addInitScript(() => {
    // Speeds up the narration to 190 words per minute. The default is 140.
    const settings = { $groupName: 'AudioSettings', 'the-tall-chair': 190 }
    localStorage.setItem('AudioSettings_AudioSettings', JSON.stringify(settings))
  })
  await page.goto(`${application.url}#/about/`)
  await page.getByRole('button', { name: 'Play example' }).click()
  // The narration runs in real time from the first paragraph of the example to the last one, hence
  // the long timeouts.
  await expect.poll(() => getPlayingParaId(page), { timeout: 60_000 }).toBe('para_8')
  await expect.poll(() => countPlayingAudio(page), { timeout: 60_000 }).toBe(0)
  await page.locator(HIGHLIGHT).waitFor({ state: 'detached' })
  await page.context().close()
})

test('data for the About page that arrives late does not change the book that the user has opened', async () => {
  const page = await application.newPage()
  /** Functions that let the waiting requests continue. */
  const continueRequests: (() => void)[] = []
  // Holds each matching request until the test calls the function that was stored for it.
  await page.route(/getPublicationsCountByCategories|studyGuidesView/, async (route) => {
    await new Promise<void>((resolve) => continueRequests.push(resolve))
    await route.continue()
  })
  await page.goto(`${application.url}#/about/`)
  await page.getByRole('button', { name: 'Sign up for free' }).first().waitFor()
  // At least two requests must be waiting before the page is left, or there would be no late data
  // to test.
  await expect.poll(() => continueRequests.length).toBeGreaterThan(1)
  // Just the hash differs, so the browser keeps the document and the held requests stay alive.
  await page.goto(`${application.url}#/library/`)
  // `splice(0)` empties the list and returns its functions. The responses now arrive when the
  // About page is no longer open.
  continueRequests.splice(0).forEach((continueRequest) => continueRequest())
  await page.goto(`${application.url}#/the-weather-library/`)
  await page.locator('#para_1').waitFor()
  expect(await page.locator(EXAMPLE).count()).toBe(0)
  await page.locator('.progress-toolbar').waitFor()
  await page.context().close()
})
