/** Reads the layout, and returns a function that changes the page. */
type Measure = () => () => void

const scheduledMeasures = new Set<Measure>()

function runScheduledMeasures(): void {
  const measures = [...scheduledMeasures]
  scheduledMeasures.clear()
  const changes = measures.map((measure) => measure())
  for (const applyChange of changes) applyChange()
}

/**
 * Measures in the next frame. All functions read the layout before the first one changes the page. Otherwise, the
 * browser would have to calculate the layout again for each of them.
 */
export function measureOnNextFrame(measure: Measure): void {
  if (!scheduledMeasures.size) requestAnimationFrame(runScheduledMeasures)
  scheduledMeasures.add(measure)
}

const resizeMeasures = new WeakMap<Element, Measure>()
const resizeObserver = new ResizeObserver((entries) => {
  for (const { target } of entries) {
    const measure = resizeMeasures.get(target)
    if (measure) measureOnNextFrame(measure)
  }
})

/**
 * Measures soon after this call, and again whenever the size of the element changes, for example with the font size or
 * the window. Returns a function that stops this.
 */
export function measureOnResize(element: Element, measure: Measure): () => void {
  resizeMeasures.set(element, measure)
  resizeObserver.observe(element)
  return () => {
    resizeObserver.unobserve(element)
    scheduledMeasures.delete(measure)
  }
}
