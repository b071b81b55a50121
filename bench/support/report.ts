import { expect } from 'vitest'

export type Figure = readonly [name: string, value: number, bound: number]

export const isReached = ([, value, bound]: Figure): boolean => value <= bound

/** Prints what was measured; the test fails with every figure above its bound. */
export function report(figures: readonly Figure[]): void {
  for (const [name, value, bound] of figures) {
    console.log(`${name}: ${Number(value.toFixed(2))} (at most ${Number(bound.toFixed(2))})`)
  }
  expect(figures.filter((figure) => !isReached(figure))).toEqual([])
}
