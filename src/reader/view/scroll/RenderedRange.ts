import { clamp } from 'es-toolkit'

/** Positions of the drawn paragraphs in the publication, the end not included. */
export interface RenderedRange {
  start: number
  end: number
}

export const getRangeAround = (index: number, reach: number, total: number): RenderedRange => ({
  start: Math.max(index - reach, 0),
  end: Math.min(index + reach, total),
})

/** Both ends move towards the goal, by so many paragraphs at most. */
export const moveRangeTowards = (from: RenderedRange, goal: RenderedRange, step: number): RenderedRange => ({
  start: from.start + clamp(goal.start - from.start, -step, step),
  end: from.end + clamp(goal.end - from.end, -step, step),
})
