/** In ms for each frame: little enough for it to come in time. */
const LONGEST_SLICE = 6

const waiting = new Set<() => void>()
let frame: CSSNumberish | null = null
/** How long was drawn in this frame, in ms. */
let spent = 0

function drawInFrame(draw: () => void): boolean {
  // The clock of animations stands still until the next frame.
  const { currentTime } = document.timeline
  if (currentTime !== frame) [frame, spent] = [currentTime, 0]
  if (spent > LONGEST_SLICE) return false
  waiting.delete(draw)
  const start = performance.now()
  draw()
  spent += performance.now() - start
  return true
}

function drawSlice(): void {
  for (const draw of waiting) if (!drawInFrame(draw)) break
  if (waiting.size) requestAnimationFrame(drawSlice)
}

/** Draws before the next frame; what would hold that one up comes in those behind it. */
export function scheduleRender(draw: () => void): void {
  if (!waiting.size) queueMicrotask(drawSlice)
  waiting.add(draw)
}

/** The same, but at once: a text that has just been drawn is then laid out together with its marks. */
export function renderNowOrSchedule(draw: () => void): void {
  if (!drawInFrame(draw)) scheduleRender(draw)
}

export const cancelRender = (draw: () => void): void => void waiting.delete(draw)
