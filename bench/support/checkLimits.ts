import { expect } from 'vitest'

/** A measured value with its upper limit. */
export type Figure = readonly [name: string, value: number, limit: number]

export const isWithinLimit = ([, value, limit]: Figure): boolean => value <= limit

/** Prints the figures, and makes the test fail if one of them is above its limit. */
export function checkLimits(figures: readonly Figure[]): void {
  for (const [name, value, limit] of figures) {
    console.log(`${name}: ${Number(value.toFixed(2))} (at most ${Number(limit.toFixed(2))})`)
  }
  expect(figures.filter((figure) => !isWithinLimit(figure))).toEqual([])
}
