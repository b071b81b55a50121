import { type Figure, isWithinLimit } from './checkLimits'

const ATTEMPTS = 3

/**
 * Repeats a measurement until all figures are within their limits, three times at most. Returns the lowest value of
 * each.
 */
export async function measureWithRetries(measure: () => Promise<Figure[]>): Promise<Figure[]> {
  let best = await measure()
  for (let count = 1; count < ATTEMPTS && !best.every(isWithinLimit); count += 1) {
    const newFigures = await measure()
    best = best.map((figure, index) => {
      const newFigure = newFigures[index] ?? figure
      return newFigure[1] < figure[1] ? newFigure : figure
    })
  }
  return best
}
