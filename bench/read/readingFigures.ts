import type { Page } from 'playwright-core'
import { median } from '../support/median'
import type { Figure } from '../support/report'

const FRAME = 1000 / 60

/** They need `installReadingMeasures` in the page, and an open book. */
export async function measureDelays(page: Page, speed: 'normal' | 'highest'): Promise<Figure[]> {
  const delays = await page.evaluate((wanted) => window.reading.measureWords(wanted, 200), speed)
  return [
    [`Word lit too late at ${speed} speed, median in ms`, median(delays), FRAME],
    [`Word lit too late at ${speed} speed, worst in ms`, Math.max(...delays), 50],
  ]
}

export async function measureSteps(page: Page): Promise<Figure[]> {
  const silences: number[][] = []
  for (const speed of ['lowest', 'normal', 'highest'] as const) {
    silences.push(await page.evaluate((wanted) => window.reading.measureSilences(wanted, 10), speed))
  }
  const medians = silences.map(median)
  return [
    ['Pause between paragraphs too short, most in ms', -Math.min(...silences.flat()), 0],
    ['Pause between paragraphs too long, most in ms', Math.max(...silences.flat()), 250],
    ['The same at three speeds, medians apart in ms', Math.max(...medians) - Math.min(...medians), 50],
    ['Sounds kept in memory, most', await page.evaluate(() => window.reading.countSounds()), 3],
  ]
}

export async function measureScrolling(page: Page): Promise<Figure[]> {
  const longest = await page.evaluate(() => window.reading.measureScrolling())
  return [['Longest task while scrolling, in ms', longest, 50]]
}
