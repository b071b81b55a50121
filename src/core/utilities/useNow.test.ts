import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, watch } from 'vue'
import { useNow } from '@/core/utilities/useNow'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 2, 1, 23, 59, 30) }))
afterEach(() => void vi.useRealTimers())

test('useNow updates a page that stays open past midnight, and stops its timer with the page', () => {
  const days: number[] = []
  const page = effectScope()
  page.run(() => {
    const now = useNow()
    watch(
      () => now.value.date(),
      (day) => days.push(day),
      { immediate: true, flush: 'sync' },
    )
  })
  vi.advanceTimersByTime(60_000)
  expect(days).toEqual([1, 2])
  page.stop()
  expect(vi.getTimerCount()).toBe(0)
})
