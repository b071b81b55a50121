/**
 * Runs a task when no other task with the same name is running, in any tab. Old browsers and http pages have no locks,
 * so the task runs immediately there.
 */
export async function runWithLock<T>(name: string, task: () => Promise<T>): Promise<T> {
  const locks = navigator.locks as LockManager | undefined
  // A lock never starts the task synchronously. Without locks, `then` has the same effect.
  return locks ? await locks.request(name, task) : Promise.resolve().then(task)
}
