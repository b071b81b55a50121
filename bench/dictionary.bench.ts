import { test } from 'vitest'
import type { measureDictionary } from './dictionary/measureDictionary'
import { findBest } from './support/findBest'
import { report } from './support/report'
import { usePage } from './support/usePage'

const module = '/bench/dictionary/measureDictionary.ts'
const openPage = usePage(module)

test('a dictionary of 100,000 entries answers like one of 1,000', async () => {
  const page = await openPage()
  const figures = await findBest(async () => {
    await page.reload()
    const found = await page.evaluate<Awaited<ReturnType<typeof measureDictionary>>>(
      `import('${module}').then(({ measureDictionary }) => measureDictionary())`,
    )
    return [
      ['Bytes read for a look-up beyond the entry found', found.bytesBeyond, 0],
      ['1,000 exact searches against those in the small dictionary, times', found.growth, 3],
      ['Tasks over 50 ms while the indexes load', found.longTasks, 0],
    ]
  })
  report(figures)
})
