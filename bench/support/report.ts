import { expect } from 'vitest'

export type Figure = readonly [name: string, value: number, limit: number]

export const isWithinLimit = ([, value, limit]: Figure): boolean => value <= limit

/** Prints the figures. The test fails if one of them is above its limit. */
export function report(figures: readonly Figure[]): void {
  for (const [name, value, limit] of figures) {
    console.log(`${name}: ${Number(value.toFixed(2))} (at most ${Number(limit.toFixed(2))})`)
  }
  expect(figures.filter((figure) => !isWithinLimit(figure))).toEqual([])
}
