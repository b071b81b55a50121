type Timer = ReturnType<typeof setTimeout>

/** Runs the task after each period. Whoever may end it gets the timer of the next run each time. */
export function repeatEvery(period: number, task: () => void, keepTimer: (timer: Timer) => void): void {
  const run = (): void => {
    task()
    repeatEvery(period, task, keepTimer)
  }
  keepTimer(setTimeout(run, period))
}
