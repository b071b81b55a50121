import { clamp } from 'es-toolkit'

/** Positions of the rendered paragraphs in the publication; `end` is not included. */
export interface RenderedRange {
  start: number
  end: number
}

/** Returns the range from `index - reach` to `index + reach`, without positions outside the publication. */
export const getRangeAround = (index: number, reach: number, total: number): RenderedRange => ({
  start: Math.max(index - reach, 0),
  end: Math.min(index + reach, total),
})

/** Moves each end of a range towards the goal, by `step` paragraphs at most. */
export const moveRangeTowards = (range: RenderedRange, goal: RenderedRange, step: number): RenderedRange => ({
  start: range.start + clamp(goal.start - range.start, -step, step),
  end: range.end + clamp(goal.end - range.end, -step, step),
})
