import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms. Limits the waiting, because a task may itself be waiting for a server. */
const MAX_WAIT = 5000

/** A promise for each key with unfinished tasks. It resolves when the last of them has finished. */
const queues = new Map<string, Promise<unknown>>()

/**
 * Runs a task after all earlier tasks with the same key, for example the id of a document. A task must not wait for
 * another one with its own key, because neither would ever finish.
 */
export function runInQueue<T>(key: string, task: () => Promise<T>): Promise<T> {
  const result = (queues.get(key) ?? Promise.resolve()).then(task)
  const finished = result.then(
    () => undefined,
    () => undefined,
  )
  queues.set(key, finished)
  void finished.then(() => {
    if (queues.get(key) === finished) queues.delete(key)
  })
  return result
}

async function waitUntilQueuesAreEmpty(): Promise<void> {
  while (queues.size) await Promise.all(queues.values())
}

/** Waits until all tasks have finished, but at most five seconds. */
export const waitForQueues = (): Promise<void> =>
  Promise.race([waitUntilQueuesAreEmpty(), PromiseUtils.wait(MAX_WAIT)])
