import { expect, test, vi } from 'vitest'
import { createQueue } from '@/core/utilities/createQueue'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { repeatEvery } from '@/core/utilities/repeatEvery'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'

test('a request is no longer the newest once another one has started', () => {
  const beginRequest = createRequestTracker()
  const isFirstNewest = beginRequest()
  expect(isFirstNewest()).toBe(true)
  const isSecondNewest = beginRequest()
  expect([isFirstNewest(), isSecondNewest()]).toEqual([false, true])
})

test('a queued task starts after the previous one has ended, even if that failed', async () => {
  const addToQueue = createQueue()
  const first = PromiseUtils.createDeferred()
  const startSecond = vi.fn()
  const firstResult = addToQueue(() => first.promise)
  const secondResult = addToQueue(startSecond)
  await Promise.resolve()
  expect(startSecond).not.toHaveBeenCalled()
  first.reject(new Error('disk full'))
  await expect(firstResult).rejects.toThrow('disk full')
  await secondResult
  expect(startSecond).toHaveBeenCalledOnce()
})

test('repeatEvery runs a task repeatedly until its newest timer is cleared', () => {
  vi.useFakeTimers()
  let timer: ReturnType<typeof setTimeout> | undefined
  const task = vi.fn()
  repeatEvery(1000, task, (next) => (timer = next))
  vi.advanceTimersByTime(2500)
  expect(task).toHaveBeenCalledTimes(2)
  clearTimeout(timer)
  vi.advanceTimersByTime(5000)
  expect(task).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
