import { expect, test } from 'vitest'
import { replaceBlockedStorage } from '@/platform/replaceBlockedStorage'

test('a blocked storage is replaced with a working one, and a usable storage is not', () => {
  const page: { localStorage?: Storage; sessionStorage: unknown } = { sessionStorage: 'usable' }
  Object.defineProperty(page, 'localStorage', {
    configurable: true,
    get() {
      throw new DOMException('denied', 'SecurityError')
    },
  })
  replaceBlockedStorage(page)
  page.localStorage?.setItem('a', '1')
  page.localStorage?.setItem('b', '2')
  page.localStorage?.removeItem('a')
  expect([page.localStorage?.getItem('a'), page.localStorage?.getItem('b')]).toEqual([null, '2'])
  expect(Object.keys(page.localStorage ?? {})).toEqual(['b'])
  expect(page.sessionStorage).toBe('usable')
})
