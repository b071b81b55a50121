/** Reads the layout and gives back what writes. */
type Measure = () => () => void

const waiting = new Set<Measure>()

function measureAll(): void {
  const measures = [...waiting]
  waiting.clear()
  const writes = measures.map((measure) => measure())
  for (const write of writes) write()
}

/** With the next frame. Whoever writes makes the next reader wait for a new layout, so all read first. */
export function measureOnNextFrame(measure: Measure): void {
  if (!waiting.size) requestAnimationFrame(measureAll)
  waiting.add(measure)
}

export const dismissMeasure = (measure: Measure): void => void waiting.delete(measure)

const measures = new WeakMap<Element, Measure>()
const sizes = new ResizeObserver((entries) => {
  for (const { target } of entries) {
    const measure = measures.get(target)
    if (measure) measureOnNextFrame(measure)
  }
})

/** Measures now and whenever the element has another size: a new font, window or panel beside it. */
export function measureOnResize(element: Element, measure: Measure): () => void {
  measures.set(element, measure)
  sizes.observe(element)
  return () => {
    sizes.unobserve(element)
    dismissMeasure(measure)
  }
}
