import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LayoutCoordinator, type LayoutContext } from './LayoutCoordinator'

const passes: LayoutContext['events'][] = []
const consumer = { id: 'test', layout: (context: LayoutContext) => void passes.push(context.events) }

beforeEach(() => {
  vi.useFakeTimers()
  passes.length = 0
  LayoutCoordinator.register(consumer)
})
afterEach(() => {
  LayoutCoordinator.unregister('test')
  vi.useRealTimers()
})

test('a burst of resizes gives one pass, 100 ms after the last', () => {
  for (let count = 0; count < 10; count++) {
    window.dispatchEvent(new Event('resize'))
    vi.advanceTimersByTime(30)
  }
  vi.advanceTimersByTime(69)
  expect(passes).toEqual([])
  vi.advanceTimersByTime(20)
  expect(passes).toEqual([{ resizing: true }])
})

test('reasons of one frame merge into one pass', () => {
  window.dispatchEvent(new Event('orientationchange'))
  LayoutCoordinator.layout('fontLoaded')
  LayoutCoordinator.layout()
  vi.advanceTimersByTime(20)
  LayoutCoordinator.layout()
  vi.advanceTimersByTime(20)
  expect(passes).toEqual([{ orienting: true, fontLoaded: true, '?': true }, { '?': true }])
})

test('an id is registered once and is called no more after it has gone', () => {
  const second = vi.fn()
  LayoutCoordinator.register({ id: 'test', layout: second })
  LayoutCoordinator.layout()
  vi.advanceTimersByTime(20)
  expect(second).not.toHaveBeenCalled()
  LayoutCoordinator.unregister('test')
  LayoutCoordinator.layout()
  vi.advanceTimersByTime(20)
  expect(passes).toHaveLength(1)
})
