/*
 * Runs animated scrolls of a small column on a fake clock and checks where they end and when their
 * promise settles. The animation reads `performance.now` and waits with `setTimeout`, so both must
 * follow that clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'

let column: HTMLElement

beforeEach(() => {
  vi.useFakeTimers()
  document.body.innerHTML =
    '<div id="column" style="height: 100px; overflow: auto"><p style="height: 3000px"></p></div>'
  column = document.querySelector<HTMLElement>('#column')!
})
afterEach(() => {
  vi.useRealTimers()
  document.body.innerHTML = ''
})

test('an animated scroll reaches its target exactly, within the given time', async () => {
  const { promise } = animatedScroll('#column', 100, 500)
  // The step at 240 ms aims at 260 of 500 ms, which the easing turns into about 54 px.
  await vi.advanceTimersByTimeAsync(240)
  expect(column.scrollTop).toBeGreaterThan(40)
  expect(column.scrollTop).toBeLessThan(60)
  // The step at 480 ms already aims at 500 ms, so it sets the exact target.
  await vi.advanceTimersByTimeAsync(240)
  expect(column.scrollTop).toBe(100)
  expect(await promise).toEqual({ isAnimated: true })
})

test('an animated scroll ends when the user scrolls', async () => {
  const { promise } = animatedScroll('#column', 2000, 1000)
  await vi.advanceTimersByTimeAsync(400)
  // The listener is on `window`, so the event must bubble to reach it.
  column.dispatchEvent(new WheelEvent('wheel', { bubbles: true }))
  column.scrollTop = 7
  await vi.advanceTimersByTimeAsync(1000)
  await promise
  expect(column.scrollTop).toBe(7)
})

test('an animated scroll that is stopped keeps its position', async () => {
  const { promise, animateScroll } = animatedScroll('#column', 2000, 1000)
  await vi.advanceTimersByTimeAsync(400)
  const position = column.scrollTop
  animateScroll?.stop?.()
  // Stopping only sets a flag. The promise resolves in the next step, up to 20 ms later.
  await vi.advanceTimersByTimeAsync(20)
  expect(await promise).toEqual({ isAnimated: true })
  expect(column.scrollTop).toBe(position)
})

test('an animated scroll to the current position ends immediately', async () => {
  column.scrollTop = 40
  // The first step runs synchronously and resolves, so no timer has to be advanced.
  await animatedScroll('#column', 40, 0).promise
  expect(column.scrollTop).toBe(40)
})

test('an animated scroll of a missing element fails', async () => {
  await expect(animatedScroll('#missing', 0, 0).promise).rejects.toThrow()
})
