import { whenPageIdle } from '@/core/utilities/whenPageIdle'

interface IdleTaskQueue {
  /** Postpones a task until the browser is idle. */
  runWhenIdle: (task: () => void) => void
  /** Runs all postponed tasks immediately. */
  runPostponedTasks: () => void
}

/** Postpones tasks that would delay the frame in which a word is highlighted. */
export function createIdleTaskQueue(): IdleTaskQueue {
  const postponedTasks = new Set<() => void>()
  return {
    runWhenIdle(task) {
      postponedTasks.add(task)
      void whenPageIdle().then(() => {
        const isStillPostponed = postponedTasks.delete(task)
        if (isStillPostponed) task()
      })
    },
    runPostponedTasks() {
      const tasks = [...postponedTasks]
      postponedTasks.clear()
      tasks.forEach((task) => task())
    },
  }
}
