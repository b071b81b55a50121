/** In ms: little enough for a frame to come in time. */
const LONGEST_SLICE = 6

const waiting = new Set<() => void>()

function drawSlice(): void {
  const end = performance.now() + LONGEST_SLICE
  for (const draw of waiting) {
    waiting.delete(draw)
    draw()
    if (performance.now() > end) break
  }
  if (waiting.size) requestAnimationFrame(drawSlice)
}

/** Draws before the next frame; what would hold that one up comes in those behind it. */
export function drawInSlices(draw: () => void): void {
  if (!waiting.size) queueMicrotask(drawSlice)
  waiting.add(draw)
}

export const dismissDrawing = (draw: () => void): void => void waiting.delete(draw)
