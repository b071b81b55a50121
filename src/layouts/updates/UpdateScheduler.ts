const MINUTE_MS = 60_000
/** How often the scheduler checks whether a task is due. */
const CLOCK_CHECK_PERIOD_MS = 10 * MINUTE_MS
const AUTO_CHECK_PERIOD_MS = 3 * 60 * MINUTE_MS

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

/** Runs the task after each period. Timers stop while a device sleeps, so the time is compared regularly. */
function setScheduler(name: ScheduleName, task: () => void, periodMs: number): void {
  clearScheduler(name)
  let dueTime = Date.now() + periodMs
  const runIfDue = (): void => {
    if (Date.now() < dueTime) return
    dueTime = Date.now() + periodMs
    task()
  }
  schedules.set(name, { runIfDue, timer: setInterval(runIfDue, CLOCK_CHECK_PERIOD_MS) })
}

/** Schedules the automatic checks for updates, and the reminder of an update that the user has postponed. */
export const UpdateScheduler = {
  setScheduler,
  clearScheduler,
  startAutoChecker: (task: () => void): void => setScheduler('autoUpdate', task, AUTO_CHECK_PERIOD_MS),
  stopAutoChecker: (): void => clearScheduler('autoUpdate'),
  /** Call this when the device wakes up. */
  runAutoCheckIfDue: (): void => schedules.get('autoUpdate')?.runIfDue(),
}
