import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { awaitSpeechEnd } from '@/reader/narration/awaitSpeechEnd'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Gives how long the end was awaited, for a sound that begins to move only after a while. */
function measure(rate: number, length: number, lateness = 0): number {
  const begin = performance.now()
  const getTime = () => Math.max(performance.now() - begin - lateness, 0) * rate
  let waited = NaN
  awaitSpeechEnd({ start: 0, end: length, rate, getTime, onEnd: () => (waited = performance.now() - begin) })
  vi.advanceTimersByTime(10 * length)
  return waited
}

test.each([
  ['a long paragraph at the highest speed', 1.36, 60_000, 0],
  ['a short one', 1.36, 2_000, 0],
  ['a slow one that starts late', 0.64, 2_000, 130],
])('%s ends with its last word', (_name, rate, length, lateness) => {
  const passed = length / rate + lateness
  expect(Math.abs(measure(rate, length, lateness) - passed)).toBeLessThanOrEqual(16)
})

test('a sound that has stuck does not hold up the narration for ever', () => {
  expect(measure(1, 1000, Infinity)).toBe(6000)
})
