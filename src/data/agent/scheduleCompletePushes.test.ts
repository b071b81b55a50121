import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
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

test('a change is sent soon after the page was hidden, even if the last push was less than a minute ago', async () => {
  const pushAll = vi.fn(async () => undefined)
  const controller = new AbortController()
  onTestFinished(() => controller.abort())
  const schedule = scheduleCompletePushes(pushAll, controller.signal)
  schedule()
  await vi.advanceTimersByTimeAsync(1000)
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  hidden.mockRestore()
  schedule()
  await vi.advanceTimersByTimeAsync(1000)
  expect(pushAll).toHaveBeenCalledTimes(2)
})
