/*
 * Turns the raw measurements of window.reading into figures with a label, a value and a limit.
 * Each function runs its measurement in the page, and medians and extremes are calculated outside
 * it from the returned numbers.
 */
import type { Page } from 'playwright-core'
import { getMedian } from '../support/getMedian'
import type { Figure } from '../support/checkLimits'

const FRAME = 1000 / 60

/**
 * Measures how late words are highlighted. Like the other functions of this file, it needs an open book and
 * `installReadingMeasures` in the page.
 */
export async function measureHighlighting(page: Page, speed: 'normal' | 'highest'): Promise<Figure[]> {
  const delays = await page.evaluate((wanted) => window.reading.measureHighlightDelays(wanted, 200), speed)
  return [
    [`Delay until a word is highlighted at ${speed} speed, median in ms`, getMedian(delays), FRAME],
    [`Delay until a word is highlighted at ${speed} speed, longest in ms`, Math.max(...delays), 50],
  ]
}

export async function measurePauses(page: Page): Promise<Figure[]> {
  const silences: number[][] = []
  for (const speed of ['lowest', 'normal', 'highest'] as const) {
    silences.push(await page.evaluate((wanted) => window.reading.measureSilences(wanted, 10), speed))
  }
  // One median for each speed, so that the difference below shows whether the pauses change with
  // the speed.
  const medians = silences.map(getMedian)
  // Silences of -12, 5 and 40 ms give 12 too short and 40 too long. The number of files is read
  // last, since it is a maximum over all playback since the installation.
  return [
    ['Pause between paragraphs: too short by at most, in ms', -Math.min(...silences.flat()), 0],
    ['Pause between paragraphs: too long by at most, in ms', Math.max(...silences.flat()), 250],
    [
      'Difference between the median pauses at three speeds, in ms',
      Math.max(...medians) - Math.min(...medians),
      50,
    ],
    [
      'Largest number of audio files in memory',
      await page.evaluate(() => window.reading.getMaxAudioFiles()),
      3,
    ],
  ]
}

export async function measureScrolling(page: Page): Promise<Figure[]> {
  const longest = await page.evaluate(() => window.reading.measureScrolling())
  return [['Longest task while scrolling, in ms', longest, 50]]
}
