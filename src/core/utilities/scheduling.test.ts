import { expect, test, vi } from 'vitest'
import { createQueue } from '@/core/utilities/createQueue'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { repeatEvery } from '@/core/utilities/repeatEvery'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'

test('only the newest request knows itself to be the newest', () => {
  const beginRequest = createRequestTracker()
  const isFirstNewest = beginRequest()
  expect(isFirstNewest()).toBe(true)
  const isSecondNewest = beginRequest()
  expect([isFirstNewest(), isSecondNewest()]).toEqual([false, true])
})

test('a task begins when the one before has ended, even if that failed', async () => {
  const inTurn = createQueue()
  const first = PromiseUtils.createDeferred()
  const begun: string[] = []
  const failing = inTurn(() => first.promise)
  const next = inTurn(() => begun.push('next'))
  await Promise.resolve()
  expect(begun).toEqual([])
  first.reject(new Error('full'))
  await expect(failing).rejects.toThrow('full')
  await next
  expect(begun).toEqual(['next'])
})

test('a task is repeated until its newest timer is cleared', () => {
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
