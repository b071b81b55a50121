import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followAudioTime } from '@/reader/narration/followAudioTime'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Starts at 500 ms, with an audio element that returns a too early and a too late time on the way to 532 ms. */
function listReportedTimes(skipImplausibleTimes: boolean): number[] {
  const times = [0, 516, 100, 3000, 532]
  const reported: number[] = []
  const getTime = () => times.shift() ?? NaN
  const onTime = (time: number) => reported.push(time)
  const stop = followAudioTime({ start: 500, skipImplausibleTimes, getTime, onTime })
  for (let frame = 0; frame < 5; frame += 1) vi.advanceTimersToNextFrame()
  stop()
  vi.advanceTimersToNextFrame()
  return reported
}

test('if the audio returns a time before the start, the start is reported instead', () => {
  expect(listReportedTimes(false)).toEqual([500, 516, 500, 3000, 532])
})

test('on iOS, where the audio can return wrong times after a seek, implausible times are not reported', () => {
  expect(listReportedTimes(true)).toEqual([516, 532])
})
