/*
 * Checks that a compilation of 500 excerpts plays without noticeable gaps, highlights words in
 * time and stays responsive while it is edited. Three measurements share one open page and run one
 * after the other. Each returns figures with their limits, which are checked together at the end.
 */
import { test } from 'vitest'
import { getStore } from '../journeys/support/getStore'
import { openNewCompilation } from '../journeys/support/openNewCompilation'
import { useApplication } from '../journeys/support/useApplication'
import { measureEditing } from './compilations/measureEditing'
import { installReadingMeasures } from './read/installReadingMeasures'
import { measureWithRetries } from './support/measureWithRetries'
import { getMedian } from './support/getMedian'
import { type Figure, checkLimits } from './support/checkLimits'

/**
 * The duration of one frame at 60 frames per second, about 16.7 ms.
 */
const FRAME = 1000 / 60

const application = useApplication()

test('a compilation of 500 excerpts plays and can be edited without delays', async () => {
  const { page, id } = await openNewCompilation(application, 500)
  // Browsers play audio only after a click.
  await page.locator('#para_1').click()
  // Has to come before the calls below, which use `window.reading`.
  await installReadingMeasures(page)
  await page.evaluate((compilationId) => window.reading.waitForNarration(compilationId), id)

  const measureSilences = async (): Promise<Figure[]> => {
    const silences: number[] = []
    for (const speed of ['lowest', 'normal', 'highest'] as const) {
      silences.push(...(await page.evaluate((wanted) => window.reading.measureSilences(wanted, 6), speed)))
    }
    // The sign is reversed so that an upper limit of 0 can detect negative pauses: a shortest
    // pause of -12 ms gives 12 and exceeds it, while 30 ms gives -30.
    return [
      ['Pause between two excerpts: too short by at most, in ms', -Math.min(...silences), 0],
      ['Longest pause between two excerpts, in ms', Math.max(...silences), 250],
    ]
  }
  const measureHighlightDelays = async (): Promise<Figure[]> => {
    const delays = await page.evaluate(() => window.reading.measureHighlightDelays('normal', 100))
    return [
      ['Delay until a word is highlighted, median in ms', getMedian(delays), FRAME],
      ['Delay until a word is highlighted, longest in ms', Math.max(...delays), 50],
    ]
  }
  const measureEditingTasks = async (): Promise<Figure[]> => [
    [
      'Longest task while one excerpt is moved and another one removed, in ms',
      await (await getStore(page)).evaluate(measureEditing, id),
      50,
    ],
  ]
  const figures: Figure[] = []
  for (const measure of [measureSilences, measureHighlightDelays, measureEditingTasks])
    figures.push(...(await measureWithRetries(measure)))
  checkLimits(figures)
})
