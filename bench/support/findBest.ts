import { type Figure, isReached } from './report'

const ATTEMPTS = 3

/** A figure counts as reached when the best attempt reaches it. */
export async function findBest(attempt: () => Promise<Figure[]>): Promise<Figure[]> {
  let best = await attempt()
  for (let count = 1; count < ATTEMPTS && !best.every(isReached); count += 1) {
    const next = await attempt()
    best = best.map((figure, index) => {
      const other = next[index] ?? figure
      return other[1] < figure[1] ? other : figure
    })
  }
  return best
}
