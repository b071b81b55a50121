/**
 * Returns a function that runs each task after the previous one has ended. If a task fails, its own promise rejects,
 * and the next task runs all the same.
 */
export function createQueue(): <T>(task: () => T | Promise<T>) => Promise<T> {
  let previous: Promise<unknown> = Promise.resolve()
  return (task) => {
    const result = previous.then(task)
    previous = result.catch(() => undefined)
    return result
  }
}
