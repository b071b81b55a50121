/*
 * Checks with invented times that reserveReload refuses a fourth reload and allows one again
 * later.
 */
import { beforeEach, expect, test } from 'vitest'
import { reserveReload } from '@/layouts/errors/reserveReload'

beforeEach(() => sessionStorage.clear())

test('after errors, the page may be reloaded only three times a minute', () => {
  const start = Date.now()
  // At 61,000 ms, only the reloads at 2000 and 4000 still count.
  const results = [0, 2000, 4000, 6000, 61_000].map((delay) => reserveReload(start + delay))
  expect(results).toEqual([true, true, true, false, true])
})
