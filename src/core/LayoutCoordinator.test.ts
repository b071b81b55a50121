import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LayoutCoordinator, type LayoutContext } from './LayoutCoordinator'

/** The reasons for each layout pass. */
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

test('many quick resize events cause one layout pass, 100 ms after the last event', () => {
  for (let count = 0; count < 10; count++) {
    window.dispatchEvent(new Event('resize'))
    vi.advanceTimersByTime(30)
  }
  vi.advanceTimersByTime(69)
  expect(passes).toEqual([])
  vi.advanceTimersByTime(20)
  expect(passes).toEqual([{ resizing: true }])
})

test('all requests within one animation frame cause a single layout pass, which receives their reasons', () => {
  window.dispatchEvent(new Event('orientationchange'))
  LayoutCoordinator.layout('fontLoaded')
  LayoutCoordinator.layout()
  vi.advanceTimersByTime(20)
  LayoutCoordinator.layout()
  vi.advanceTimersByTime(20)
  expect(passes).toEqual([{ orienting: true, fontLoaded: true, '?': true }, { '?': true }])
})

test('a second layout function with the same id is ignored, and an unregistered one is not called', () => {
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
