import { gzipSync } from 'node:zlib'
import { test } from 'vitest'
import { useApplication } from '../journeys/support/useApplication'
import { installReadingMeasures } from './read/installReadingMeasures'
import { findBest } from './support/findBest'
import { median } from './support/median'
import { report } from './support/report'

const FRAME = 1000 / 60
const READY = '.excerpt-start:not(.-waiting)'

const application = useApplication()

/** In bytes, compressed. */
async function weighFirstScripts(route: string): Promise<number> {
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

test('begins with as little as the library', async () => {
  const about = await weighFirstScripts('#/about/')
  const library = await weighFirstScripts('#/library/')
  report([['Scripts before the first screen, against those of the library', about / library, 1.1]])
})

test('lights the words of the excerpt in time', async () => {
  const page = await application.open('#/about/')
  await page.locator(READY).waitFor()
  await page.locator('.excerpt-frame').scrollIntoViewIfNeeded()
  await page.evaluate(installReadingMeasures)
  report(
    await findBest(async () => {
      const delays = await page.evaluate(() => window.reading.measureWords('normal', 80))
      return [
        ['Word lit too late, median in ms', median(delays), FRAME],
        ['Word lit too late, worst in ms', Math.max(...delays), 50],
      ]
    }),
  )
})

/** Notes how far the sections below have moved since they were first there. */
function followSections(): void {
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

test.each([390, 1400])('keeps its sections in place at %i px', async (width) => {
  const page = await application.newPage({ viewport: { width, height: 900 } })
  await page.addInitScript(followSections)
  await page.goto(`${application.address}#/about/`)
  await page.locator(READY).waitFor()
  await page
    .getByText(/^\s*\d+ books/)
    .first()
    .waitFor()
  const movement = await page.evaluate(() => Number(Reflect.get(window, 'movement')))
  report([['Movement of the sections while counts and excerpt arrive, in px', movement, 0]])
})
