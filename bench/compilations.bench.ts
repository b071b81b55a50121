import { test } from 'vitest'
import { openCompilation } from '../journeys/support/openCompilation'
import { useApplication } from '../journeys/support/useApplication'
import { measureEditing } from './compilations/measureEditing'
import { installReadingMeasures } from './read/installReadingMeasures'
import { findBest } from './support/findBest'
import { median } from './support/median'
import { type Figure, report } from './support/report'

const FRAME = 1000 / 60

const application = useApplication()

test('500 excerpts from two books', async () => {
  const { page, id } = await openCompilation(application, 500)
  // A browser plays nothing to somebody who has touched nothing.
  await page.locator('#para_1').click()
  await page.evaluate(installReadingMeasures)
  await page.evaluate((compilationId) => window.reading.awaitNarration(compilationId), id)

  const measureSteps = async (): Promise<Figure[]> => {
    const silences: number[] = []
    for (const speed of ['lowest', 'normal', 'highest'] as const) {
      silences.push(...(await page.evaluate((wanted) => window.reading.measureSilences(wanted, 6), speed)))
    }
    return [
      ['Silence between two excerpts too short, most in ms', -Math.min(...silences), 0],
      ['Silence between two excerpts, longest in ms', Math.max(...silences), 250],
    ]
  }
  const measureDelays = async (): Promise<Figure[]> => {
    const delays = await page.evaluate(() => window.reading.measureWords('normal', 100))
    return [
      ['Word lit too late, median in ms', median(delays), FRAME],
      ['Word lit too late, worst in ms', Math.max(...delays), 50],
    ]
  }
  const measureEdits = async (): Promise<Figure[]> => [
    [
      'Longest task while an excerpt is moved and one removed, in ms',
      await page.evaluate(measureEditing, id),
      50,
    ],
  ]
  const figures: Figure[] = []
  for (const measure of [measureSteps, measureDelays, measureEdits])
    figures.push(...(await findBest(measure)))
  report(figures)
})
