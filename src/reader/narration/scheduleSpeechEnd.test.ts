import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { scheduleSpeechEnd } from '@/reader/narration/scheduleSpeechEnd'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Returns after how many ms `onEnd` is called if playback starts `delay` ms late. */
function measureTimeToEnd(rate: number, duration: number, delay = 0): number {
  const begin = performance.now()
  const getTime = () => Math.max(performance.now() - begin - delay, 0) * rate
  let timeToEnd = NaN
  const onEnd = () => (timeToEnd = performance.now() - begin)
  scheduleSpeechEnd({ start: 0, end: duration, rate, getTime, onEnd })
  vi.advanceTimersByTime(10 * duration)
  return timeToEnd
}

test.each([
  ['a long paragraph at the highest speed', 1.36, 60_000, 0],
  ['a short paragraph', 1.36, 2_000, 0],
  ['a slow paragraph that starts late', 0.64, 2_000, 130],
])('onEnd is called when the last word has been spoken (%s)', (_title, rate, duration, delay) => {
  const expected = duration / rate + delay
  expect(Math.abs(measureTimeToEnd(rate, duration, delay) - expected)).toBeLessThanOrEqual(16)
})

test('onEnd is called after some retries when the audio never starts', () => {
  expect(measureTimeToEnd(1, 1000, Infinity)).toBe(6000)
})
