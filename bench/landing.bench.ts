import { gzipSync } from 'node:zlib'
import { test } from 'vitest'
import { useApplication } from '../journeys/support/useApplication'
import { installReadingMeasures } from './read/installReadingMeasures'
import { measureBest } from './support/measureBest'
import { getMedian } from './support/getMedian'
import { report } from './support/report'

const FRAME = 1000 / 60
const READY_EXCERPT = '.excerpt-start:not(.-waiting)'

const application = useApplication()

/** Returns the compressed size of all scripts that are loaded before the first screen, in bytes. */
async function getFirstScriptsSize(route: string): Promise<number> {
  const page = await application.open(route)
  const addresses = await page.evaluate(async () => {
    while (!performance.getEntriesByName('firstScreen').length) await new Promise(requestAnimationFrame)
    const end = performance.getEntriesByName('firstScreen')[0]?.startTime ?? 0
    const loads = performance.getEntriesByType('resource').filter(({ startTime }) => startTime < end)
    return loads.flatMap(({ name }) => (name.endsWith('.js') ? [name] : []))
  })
  await page.context().close()
  const scripts = await Promise.all(
    addresses.map(async (address) => gzipSync(await (await fetch(address)).bytes())),
  )
  return scripts.reduce((sum, { length }) => sum + length, 0)
}

test('the About page loads hardly more scripts than the library', async () => {
  const about = await getFirstScriptsSize('#/about/')
  const library = await getFirstScriptsSize('#/library/')
  report([['Size of the scripts before the first screen, relative to the library', about / library, 1.1]])
})

test('the excerpt on the About page highlights words without a delay', async () => {
  const page = await application.open('#/about/')
  await page.locator(READY_EXCERPT).waitFor()
  await page.locator('.excerpt-frame').scrollIntoViewIfNeeded()
  await page.evaluate(installReadingMeasures)
  report(
    await measureBest(async () => {
      const delays = await page.evaluate(() => window.reading.measureHighlightDelays('normal', 80))
      return [
        ['Delay until a word is highlighted, median in ms', getMedian(delays), FRAME],
        ['Delay until a word is highlighted, longest in ms', Math.max(...delays), 50],
      ]
    }),
  )
})

/** Runs in the page. Stores in `window.movement` how far a section has moved since it appeared, at most, in px. */
function trackSections(): void {
  const first = new Map<Element, number>()
  let most = 0
  const look = (): void => {
    for (const section of document.querySelectorAll('.about-view > *')) {
      const top = section.getBoundingClientRect().top + scrollY
      if (!first.has(section)) first.set(section, top)
      most = Math.max(most, Math.abs(top - (first.get(section) ?? top)))
    }
    Object.assign(window, { movement: most })
    requestAnimationFrame(look)
  }
  look()
}

test.each([390, 1400])(
  "the sections of the About page don't move while it loads, at a width of %i px",
  async (width) => {
    const page = await application.newPage({ viewport: { width, height: 900 } })
    await page.addInitScript(trackSections)
    await page.goto(`${application.url}#/about/`)
    await page.locator(READY_EXCERPT).waitFor()
    await page
      .getByText(/^\s*\d+ books/)
      .first()
      .waitFor()
    const movement = await page.evaluate(() => Number(Reflect.get(window, 'movement')))
    report([['Movement of the sections while counts and excerpt arrive, in px', movement, 0]])
  },
)
