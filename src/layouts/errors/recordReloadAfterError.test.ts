/*
 * Passes its own times to recordReloadAfterError, so the limit is checked without waiting.
 */
import { beforeEach, expect, test } from 'vitest'
import { recordReloadAfterError } from '@/layouts/errors/recordReloadAfterError'

beforeEach(() => sessionStorage.clear())

test('after errors, the page may be reloaded only three times a minute', () => {
  const start = Date.now()
  // At 61,000 ms the first reload has expired and the refused one was never stored, so only two
  // count.
  const results = [0, 2000, 4000, 6000, 61_000].map((delay) => recordReloadAfterError(start + delay))
  expect(results).toEqual([true, true, true, false, true])
})
