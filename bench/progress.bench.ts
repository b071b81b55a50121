import { test } from 'vitest'
import type { measureProgress } from './progress/measureProgress'
import { report } from './support/report'
import { usePage } from './support/usePage'

const measuring = '/bench/progress/measureProgress.ts'
const ATTEMPTS = 3

type Figures = Awaited<ReturnType<typeof measureProgress>>

const openPage = usePage(measuring)

test('a record of 4,700 ranges against one of 50', async () => {
  const attempts: Figures[] = []
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    const page = await openPage()
    attempts.push(await page.evaluate(`import('${measuring}').then((module) => module.measureProgress())`))
  }
  const best = (name: keyof Figures) => Math.min(...attempts.map((figures) => figures[name]))
  console.log(`The text of the long record is made in ${best('saving').toFixed(1)} ms`)
  report([
    ['Crediting a paragraph', best('credit'), 3],
    ['Whether a paragraph is read', best('question'), 1.5],
  ])
})
