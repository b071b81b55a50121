type Timer = ReturnType<typeof setTimeout>

/** Runs the task every `periodMs`. `onTimer` receives the timer of each next run. Clearing it ends the repetition. */
export function repeatEvery(periodMs: number, task: () => void, onTimer: (timer: Timer) => void): void {
  const run = (): void => {
    task()
    repeatEvery(periodMs, task, onTimer)
  }
  onTimer(setTimeout(run, periodMs))
}
