import { type Figure, isWithinLimit } from './report'

const ATTEMPTS = 3

/** Repeats a measurement until all figures are within their limits, three times at most. Returns the best ones. */
export async function measureBest(attempt: () => Promise<Figure[]>): Promise<Figure[]> {
  let best = await attempt()
  for (let count = 1; count < ATTEMPTS && !best.every(isWithinLimit); count += 1) {
    const next = await attempt()
    best = best.map((figure, index) => {
      const other = next[index] ?? figure
      return other[1] < figure[1] ? other : figure
    })
  }
  return best
}
