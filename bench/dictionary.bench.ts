/*
 * Checks that a dictionary of 100,000 entries reads no needless bytes, searches at nearly the
 * speed of a small one and loads its indexes without long tasks. The work is done by a module that
 * is imported inside the page.
 */
import { test } from 'vitest'
import type { measureDictionary } from './dictionary/measureDictionary'
import { measureWithRetries } from './support/measureWithRetries'
import { checkLimits } from './support/checkLimits'
import { usePage } from './support/usePage'

const modulePath = '/bench/dictionary/measureDictionary.ts'
const openPage = usePage(modulePath)

test('a dictionary of 100,000 entries is about as fast as one of 1,000', async () => {
  const page = await openPage()
  const figures = await measureWithRetries(async () => {
    // Each attempt starts with newly loaded modules, without objects left from the previous one.
    await page.reload()
    const found = await page.evaluate<Awaited<ReturnType<typeof measureDictionary>>>(
      `import('${modulePath}').then(({ measureDictionary }) => measureDictionary())`,
    )
    return [
      ['Bytes read in addition to the entry that was looked up', found.extraBytes, 0],
      ['Time for 1,000 searches, relative to the small dictionary', found.searchTimeRatio, 3],
      ['Tasks over 50 ms while the indexes load', found.longTasks, 0],
    ]
  })
  checkLimits(figures)
})
