const CLOCK_CHECK_PERIOD = 600_000
const AUTO_CHECK_PERIOD = 10_800_000

type ScheduleName = 'autoUpdate' | 'reminder'

interface Schedule {
  timer: ReturnType<typeof setInterval>
  runIfDue: () => void
}

const schedules = new Map<ScheduleName, Schedule>()

function clearScheduler(name: ScheduleName): void {
  clearInterval(schedules.get(name)?.timer)
  schedules.delete(name)
}

/** Runs the task after each period. The clock decides, since timers sleep together with a device. */
function setScheduler(name: ScheduleName, task: () => void, period: number): void {
  clearScheduler(name)
  let due = Date.now() + period
  const runIfDue = (): void => {
    if (Date.now() < due) return
    due = Date.now() + period
    task()
  }
  schedules.set(name, { runIfDue, timer: setInterval(runIfDue, CLOCK_CHECK_PERIOD) })
}

/** When the application looks for a newer version, and when it comes back to one. */
export const UpdateScheduler = {
  setScheduler,
  clearScheduler,
  startAutoChecker: (task: () => void): void => setScheduler('autoUpdate', task, AUTO_CHECK_PERIOD),
  stopAutoChecker: (): void => clearScheduler('autoUpdate'),
  /** For a device that wakes up. */
  runAutoCheckIfDue: (): void => schedules.get('autoUpdate')?.runIfDue(),
}
