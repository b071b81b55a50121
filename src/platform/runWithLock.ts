/** Tabs share the device: of all tasks of one name a single one runs. Old browsers know no locks. */
export async function runWithLock<T>(name: string, task: () => Promise<T>): Promise<T> {
  const locks = navigator.locks as LockManager | undefined
  // Never before the caller goes on, as with a lock.
  return locks ? await locks.request(name, task) : Promise.resolve().then(task)
}
