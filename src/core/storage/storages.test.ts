import { beforeEach, expect, test, vi } from 'vitest'
import { CookieUtils } from '@/core/storage/CookieUtils'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'

beforeEach(() => {
  localStorage.clear()
  CookieUtils.deleteAllCookies()
})

test('undefined is stored as null, and an invalid stored text is read as null without logging it', () => {
  const error = vi.spyOn(console, 'error').mockImplementationOnce(() => undefined)
  LocalStorageJson.set('a', undefined)
  expect(localStorage.getItem('a')).toBe('null')
  localStorage.setItem('session', `{"runId": "${'s3cret'.repeat(9)}`)
  expect(LocalStorageJson.get('session')).toBeNull()
  expect(error.mock.lastCall?.[0]).toContain('session')
  expect(error.mock.lastCall?.[0]).not.toContain('s3cret'.repeat(9))
})

test('removeExcept keeps only the given keys, and without an argument none', () => {
  ;['a', 'b', 'toString'].forEach((key) => localStorage.setItem(key, key))
  LocalStorageKeys.removeExcept({ b: true })
  expect(Object.keys(localStorage)).toEqual(['b'])
  LocalStorageKeys.removeExcept()
  expect(localStorage).toHaveLength(0)
})

test('a cookie can store any JSON value', () => {
  const value = { redirect: 'a;b="ü", 本 📖' }
  CookieUtils.setCookie('query_params', value)
  CookieUtils.setCookie('params', 1)
  expect(JSON.parse(CookieUtils.getCookie('query_params') ?? '')).toEqual(value)
  CookieUtils.deleteCookie('query_params')
  expect(CookieUtils.getCookie('query_params')).toBeNull()
})

test('getCookie returns null if two cookies have the same name', () => {
  vi.spyOn(document, 'cookie', 'get').mockReturnValueOnce('a=1; a=2')
  expect(CookieUtils.getCookie('a')).toBeNull()
})
