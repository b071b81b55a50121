/** In ms. The time for rendering in each frame. It is short enough for the frame to appear in time. */
const TIME_PER_FRAME = 6

const scheduledRenders = new Set<() => void>()
/** The start time of the current frame. */
let frameTime: CSSNumberish | null = null
/** In ms. The time that was spent on rendering in the current frame. */
let timeSpent = 0

/** Calls `render` if the current frame has time left. Returns whether it did. */
function renderIfTimeLeft(render: () => void): boolean {
  // This time only changes when a new frame starts.
  const { currentTime } = document.timeline
  if (currentTime !== frameTime) {
    frameTime = currentTime
    timeSpent = 0
  }
  if (timeSpent > TIME_PER_FRAME) return false
  scheduledRenders.delete(render)
  const start = performance.now()
  render()
  timeSpent += performance.now() - start
  return true
}

function runScheduledRenders(): void {
  for (const render of scheduledRenders) if (!renderIfTimeLeft(render)) break
  if (scheduledRenders.size) requestAnimationFrame(runScheduledRenders)
}

/** Calls `render` before the next frame or, if there is too much to render, in one of the frames after it. */
export function scheduleRender(render: () => void): void {
  if (!scheduledRenders.size) queueMicrotask(runScheduledRenders)
  scheduledRenders.add(render)
}

/**
 * Calls `render` immediately if the current frame has time left. The browser then lays out new text and its marks
 * together.
 */
export function renderNowOrSchedule(render: () => void): void {
  if (!renderIfTimeLeft(render)) scheduleRender(render)
}

export function cancelRender(render: () => void): void {
  scheduledRenders.delete(render)
}
