import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followSound } from '@/reader/narration/followSound'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['every time, but none before the start', false, [500, 516, 500, 3000, 532]],
  ['on players that jump about, only believable times', true, [516, 532]],
])('tells %s', (_name, isDoubtful, told) => {
  const times = [0, 516, 100, 3000, 532]
  const seen: number[] = []
  const getTime = () => times.shift() ?? NaN
  const stop = followSound({ start: 500, isDoubtful, getTime, onTime: (time) => seen.push(time) })
  for (let frame = 0; frame < 5; frame += 1) vi.advanceTimersToNextFrame()
  stop()
  vi.advanceTimersToNextFrame()
  expect(seen).toEqual(told)
})
