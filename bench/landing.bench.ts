/*
 * Checks the loading and the behaviour of the About page in a real browser. It compares the
 * scripts needed before the first screen with those of the library, measures the delay of the word
 * highlighting in the preview, and records whether sections move while content arrives. Size and
 * movement are derived from what the page itself has recorded, either as performance entries or
 * through a script installed before navigation. Each result goes to checkLimits.
 */
import { gzipSync } from 'node:zlib'
import { test } from 'vitest'
import { useApplication } from '../journeys/support/useApplication'
import { installReadingMeasures } from './read/installReadingMeasures'
import { measureWithRetries } from './support/measureWithRetries'
import { getMedian } from './support/getMedian'
import { checkLimits } from './support/checkLimits'

/**
 * The duration of one frame at 60 frames per second, about 16.7 ms.
 */
const FRAME = 1000 / 60
const READY_PREVIEW = '.excerpt-start:not(.-waiting)'

const application = useApplication()

/** Returns the compressed size of all scripts that are loaded before the first screen, in bytes. */
async function getFirstScriptsSize(route: string): Promise<number> {
  const page = await application.open(route)
  const urls = await page.evaluate(async () => {
    // The mark may not exist yet when the page has opened, so this looks for it once per frame.
    while (!performance.getEntriesByName('firstScreen').length) await new Promise(requestAnimationFrame)
    const end = performance.getEntriesByName('firstScreen')[0]?.startTime ?? 0
    // The start of the request decides, so a script that was requested before the first screen
    // counts even if it arrived later.
    const loads = performance.getEntriesByType('resource').filter(({ startTime }) => startTime < end)
    return loads.flatMap(({ name }) => (name.endsWith('.js') ? [name] : []))
  })
  await page.context().close()
  // The scripts are fetched again and compressed here, so the sizes don't depend on whether or how
  // the server compresses its responses.
  const scripts = await Promise.all(urls.map(async (url) => gzipSync(await (await fetch(url)).bytes())))
  return scripts.reduce((sum, { length }) => sum + length, 0)
}

test('the About page loads hardly more scripts than the library', async () => {
  const about = await getFirstScriptsSize('#/about/')
  const library = await getFirstScriptsSize('#/library/')
  checkLimits([
    ['Size of the scripts before the first screen, relative to the library', about / library, 1.1],
  ])
})

test('the preview on the About page highlights words without a delay', async () => {
  const page = await application.open('#/about/')
  // The preview must be ready and in view before the measures are installed and used.
  await page.locator(READY_PREVIEW).waitFor()
  await page.locator('.excerpt-frame').scrollIntoViewIfNeeded()
  await installReadingMeasures(page)
  checkLimits(
    await measureWithRetries(async () => {
      const delays = await page.evaluate(() => window.reading.measureHighlightDelays('normal', 80))
      // The median has to stay within one frame, whereas a single slow word may take up to 50 ms.
      return [
        ['Delay until a word is highlighted, median in ms', getMedian(delays), FRAME],
        ['Delay until a word is highlighted, longest in ms', Math.max(...delays), 50],
      ]
    }),
  )
})

/**
 * Runs in the page. Stores in `window.movement` how far a section has moved since the font was loaded, at most, in px.
 */
function trackSectionMovement(): void {
  const firstTops = new Map<Element, number>()
  let largestMovement = 0
  const measureSections = (): void => {
    // Until the font has loaded, the text is shown in another one and can have other line breaks.
    const isFontLoaded = [...document.fonts].some(({ status }) => status === 'loaded')
    for (const section of isFontLoaded ? document.querySelectorAll('.about-view > *') : []) {
      // Adding the scroll position gives the distance from the top of the document, so scrolling
      // alone doesn't count as movement.
      const top = section.getBoundingClientRect().top + scrollY
      if (!firstTops.has(section)) firstTops.set(section, top)
      // Each section is compared with its own first position, and the maximum is kept. If a
      // section starts at 400 px, moves to 412 and returns to 400, the result is still 12.
      largestMovement = Math.max(largestMovement, Math.abs(top - (firstTops.get(section) ?? top)))
    }
    // NaN makes the test fail if the font arrived too late for any measurement.
    Object.assign(window, { movement: firstTops.size ? largestMovement : NaN })
    // Measuring again in each frame also catches shifts that are undone before the test reads the
    // result.
    requestAnimationFrame(measureSections)
  }
  measureSections()
}

test.each([390, 1400])(
  "the sections of the About page don't move when the numbers of books and the preview appear, at a width of %i px",
  async (width) => {
    const page = await application.newPage({ viewport: { width, height: 900 } })
    // This has to precede the navigation, because an init script only runs in documents that are
    // loaded after it was added.
    await page.addInitScript(trackSectionMovement)
    await page.goto(`${application.url}#/about/`)
    await page.locator(READY_PREVIEW).waitFor()
    await page
      .getByText(/^\s*\d+ books/)
      .first()
      .waitFor()
    // Read only after both the preview and the numbers of books have appeared, so that the shifts
    // they could cause are included.
    const movement = await page.evaluate(() => Number(Reflect.get(window, 'movement')))
    checkLimits([
      ['Movement of the sections while the numbers of books and the preview load, in px', movement, 0],
    ])
  },
)
