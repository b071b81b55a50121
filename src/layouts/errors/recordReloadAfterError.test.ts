import { beforeEach, expect, test } from 'vitest'
import { recordReloadAfterError } from '@/layouts/errors/recordReloadAfterError'

beforeEach(() => sessionStorage.clear())

test('a page that fails at every start is reloaded three times a minute, not for ever', () => {
  const start = Date.now()
  const answers = [0, 2000, 4000, 6000, 61_000].map((after) => recordReloadAfterError(start + after))
  expect(answers).toEqual([true, true, true, false, true])
})
