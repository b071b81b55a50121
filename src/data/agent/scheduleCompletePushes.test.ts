import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { scheduleCompletePushes } from '@/data/agent/scheduleCompletePushes'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a change during a slow push is sent by a second push, which waits until the first one has ended', async () => {
  const firstPush = PromiseUtils.createDeferred()
  const pushAll = vi.fn(async () => undefined as void).mockReturnValueOnce(firstPush.promise)
  const controller = new AbortController()
  const schedule = scheduleCompletePushes(pushAll, controller.signal)
  schedule()
  await vi.advanceTimersByTimeAsync(1000)
  schedule()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(pushAll).toHaveBeenCalledOnce()
  firstPush.resolve()
  await vi.advanceTimersByTimeAsync(1000)
  expect(pushAll).toHaveBeenCalledTimes(2)

  schedule()
  controller.abort()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(pushAll).toHaveBeenCalledTimes(2)
})
