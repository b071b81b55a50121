import { test } from 'vitest'
import type { measureProgress } from './progress/measureProgress'
import { checkLimits } from './support/checkLimits'
import { usePage } from './support/usePage'

const modulePath = '/bench/progress/measureProgress.ts'
const ATTEMPTS = 3

type Figures = Awaited<ReturnType<typeof measureProgress>>

const openPage = usePage(modulePath)

test('using a reading record with 4,700 ranges takes hardly longer than one with 50', async () => {
  const attempts: Figures[] = []
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    const page = await openPage()
    attempts.push(await page.evaluate(`import('${modulePath}').then((module) => module.measureProgress())`))
  }
  const getLowestFigure = (name: keyof Figures) => Math.min(...attempts.map((figures) => figures[name]))
  console.log(`The long record is converted for saving in ${getLowestFigure('saving').toFixed(1)} ms`)
  checkLimits([
    ['Time to add a paragraph, relative to the short record', getLowestFigure('adding'), 3],
    [
      'Time to check whether a paragraph is read, relative to the short record',
      getLowestFigure('querying'),
      1.5,
    ],
  ])
})
