import { getJsonAndDatabaseTime } from './jsonAndDatabaseTimes'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms. */
const LONG_TASK = 50

export interface LongTasks {
  /** The number of tasks over 50 ms, without the time for parsing JSON and for IndexedDB. */
  longTasks: number
  /** The time for parsing JSON and for IndexedDB, in ms. */
  jsonAndDatabaseTime: number
}

/** Runs a function, and counts the long tasks that it causes. */
export async function countLongTasks(work: () => unknown): Promise<LongTasks> {
  const tasks: PerformanceEntry[] = []
  const observer = new PerformanceObserver((list) => tasks.push(...list.getEntries()))
  observer.observe({ type: 'longtask' })
  await PromiseUtils.wait(0)
  const start = performance.now()
  await work()
  const end = performance.now()
  // The browser reports a long task some time after its end.
  await PromiseUtils.wait(100)
  observer.disconnect()
  const longTasks = tasks.filter(({ startTime, duration }) => {
    const taskEnd = startTime + duration
    return (
      taskEnd > start && startTime < end && duration - getJsonAndDatabaseTime(startTime, taskEnd) > LONG_TASK
    )
  })
  return { longTasks: longTasks.length, jsonAndDatabaseTime: getJsonAndDatabaseTime(start, end) }
}
