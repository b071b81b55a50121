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

test('scrolls exactly to the target in the given time', async () => {
  const { promise } = animatedScroll('#column', 100, 500)
  await vi.advanceTimersByTimeAsync(240)
  expect(column.scrollTop).toBeGreaterThan(40)
  expect(column.scrollTop).toBeLessThan(60)
  await vi.advanceTimersByTimeAsync(240)
  expect(column.scrollTop).toBe(100)
  expect(await promise).toEqual({ isAnimated: true })
})

test('gives way to the hand of the reader', async () => {
  const { promise } = animatedScroll('#column', 2000, 1000)
  await vi.advanceTimersByTimeAsync(400)
  column.dispatchEvent(new WheelEvent('wheel', { bubbles: true }))
  column.scrollTop = 7
  await vi.advanceTimersByTimeAsync(1000)
  await promise
  expect(column.scrollTop).toBe(7)
})

test('stays where it was stopped', async () => {
  const { promise, animateScroll } = animatedScroll('#column', 2000, 1000)
  await vi.advanceTimersByTimeAsync(400)
  const position = column.scrollTop
  animateScroll?.stop?.()
  await vi.advanceTimersByTimeAsync(20)
  expect(await promise).toEqual({ isAnimated: true })
  expect(column.scrollTop).toBe(position)
})

test('without a way to go it is there at once, and without an element it fails', async () => {
  column.scrollTop = 40
  await animatedScroll('#column', 40, 0).promise
  expect(column.scrollTop).toBe(40)
  await expect(animatedScroll('#nothing', 0, 0).promise).rejects.toThrow()
})
