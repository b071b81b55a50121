/*
 * Checks what `ShortenerService` sends to the link service and how it reacts to failures and to
 * being offline. `respondWith` queues one answer for the next `fetch`, so it must be called before
 * each request that is expected to be sent. The online status is shared by the tests and is
 * restored after each one, because requests are refused while offline.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ShortenerService } from '@/data/ShortenerService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const parameters = { urlShortenerDomain: 'https://s.test/link/', branch: 'master', target: 'web' }
const fetchSpy = vi.spyOn(globalThis, 'fetch')
const respondWith = (data: object, status = 200) =>
  fetchSpy.mockResolvedValueOnce(Response.json(data, { status }))

beforeEach(() => {
  // Unlike `mockClear`, this also drops queued answers that a test has not used.
  fetchSpy.mockReset()
  ShortenerService.init({ parameters })
})
afterEach(() => OnlineStatusMonitor.setOnline())

test('a link is sent with a trailing slash and returned shortened', async () => {
  respondWith({ url: 'https://s.test/link/1/' })
  expect(await ShortenerService.getShortUrl('https://reader.test/book?a=1', true)).toBe(
    'https://s.test/link/1/',
  )
  const [url, init] = fetchSpy.mock.calls[0] ?? []
  expect(url).toBe('https://s.test/link/')
  // The slash is added to the end of the path, before the query, not to the end of the whole link.
  expect(JSON.parse(String(init?.body))).toEqual({
    url: 'https://reader.test/book/?a=1',
    shortenQueryParamsOnly: true,
    branch: 'master',
    target: 'web',
  })
})

test('the application stays online if the service fails, and sends nothing while offline', async () => {
  respondWith({}, 500)
  await expect(ShortenerService.getShortUrl('https://reader.test/')).rejects.toThrow()
  respondWith({})
  await expect(ShortenerService.getShortUrl('https://reader.test/')).rejects.toThrow('contains no link')
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
  OnlineStatusMonitor.setOffline()
  // Forgets the two requests above, so that the last check counts only what is sent offline.
  fetchSpy.mockClear()
  await expect(ShortenerService.getShortUrl('https://reader.test/')).rejects.toBeDefined()
  expect(fetchSpy).not.toHaveBeenCalled()
})

test('getFullLink returns an empty string for an unknown short link', async () => {
  respondWith({ url: '' })
  expect(await ShortenerService.getFullLink('https://s.test/link/zz/')).toBe('')
  expect(fetchSpy.mock.calls[0]?.[0]).toBe('https://s.test/link/url/?url=https%3A%2F%2Fs.test%2Flink%2Fzz%2F')
})
