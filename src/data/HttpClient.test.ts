import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { toLogText } from '@/core/logging/toLogText'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { HttpClient } from '@/data/HttpClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const url = 'https://server.test/rest'
const fetched = vi.spyOn(window, 'fetch')
const answer =
  (body: unknown, status = 200) =>
  async () =>
    new Response(JSON.stringify(body), { status })
const never = (_url: unknown, init?: RequestInit) =>
  new Promise<Response>((_resolve, reject) =>
    init?.signal?.addEventListener('abort', () => reject(init.signal?.reason)),
  )

/** What was broken off is read again after a moment. */
async function settle<T>(response: Promise<T>): Promise<PromiseSettledResult<T> | undefined> {
  const settling = Promise.allSettled([response])
  await vi.advanceTimersByTimeAsync(100)
  return (await settling)[0]
}

beforeEach(() => {
  vi.useFakeTimers()
  OnlineStatusMonitor.setOnline()
})

afterEach(async () => {
  // The next health check ends the polling that a test has started.
  fetched.mockImplementation(answer({ status: 'OK' }))
  await vi.advanceTimersByTimeAsync(60000)
  vi.useRealTimers()
})

test.each([
  { status: 400, type: 'unsupportedRestRequest', online: true },
  { status: 501, type: 'unsupportedRestRequest', online: true },
  { status: 404, type: 'networkError', online: false },
  { status: 404, answers: [404], type: 'unsupportedRestRequest', online: true },
  { status: 500, answers: [404], type: 'networkError', online: false },
])('status $status: type $type, online $online', async ({ status, answers, type, online }) => {
  fetched.mockImplementation(answer({}, status))
  await expect(HttpClient.http({ url, answers })).rejects.toMatchObject({ type, request: { status } })
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(online)
})

test('a log tells which request failed, and nothing that was sent', async () => {
  fetched.mockImplementation(answer({}, 400))
  const failure: unknown = await HttpClient.http({ url, params: { word: 'private' } }).catch((error) => error)
  expect(toLogText([failure])).toBe(`Request failed with status code 400 unsupportedRestRequest 400 ${url}`)
})

test('a request without an answer says so, and later ones are refused until the server is healthy', async () => {
  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await settle(HttpClient.get(url))).toMatchObject({ reason: { type: 'networkError' } })
  fetched.mockClear()
  await expect(HttpClient.http({ url })).rejects.toThrow('in offline mode')
  expect(fetched).not.toHaveBeenCalled()

  fetched.mockImplementation(answer({ status: 'starting' }))
  await vi.advanceTimersByTimeAsync(10000)
  expect(fetched).toHaveBeenCalledOnce()
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
  fetched.mockImplementation(answer({ status: 'OK' }))
  await vi.advanceTimersByTimeAsync(19999)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('a health check that gets no answer ends, and the next one follows', async () => {
  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await settle(HttpClient.http({ url }))).toMatchObject({ status: 'rejected' })
  fetched.mockImplementation(never)
  await vi.advanceTimersByTimeAsync(10000 + 10000)
  fetched.mockImplementation(answer({ status: 'OK' }))
  await vi.advanceTimersByTimeAsync(20000)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('what the browser breaks off for a quick Back and Forward is read again, and counts as no lost network', async () => {
  fetched.mockImplementation(answer({ status: 'OK' }))
  fetched.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect(await settle(HttpClient.get(url))).toMatchObject({ value: { data: { status: 'OK' } } })
  fetched.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await expect(HttpClient.http({ url, method: 'post' })).rejects.toThrow('Network Error')
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('whoever has sent something in vain knows whether the server is away', async () => {
  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  const isOnline = HttpClient.http({ url, method: 'post' }).catch(() => OnlineStatusMonitor.checkIsOnline())
  expect(await settle(isOnline)).toMatchObject({ value: false })
})

test.each([
  { reason: { type: 'cancelRequest' }, online: true },
  { reason: 'too slow', online: false },
])('a cancelled request fails with its reason $reason', async ({ reason, online }) => {
  fetched.mockImplementation(never)
  const response = HttpClient.http({ url })
  response.cancel(reason)
  await expect(response).rejects.toMatchObject({ message: reason })
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(online)
})

test('a failure in the background leaves the application online', async () => {
  HttpClient.init({
    store: createStoreForTest({ ContextStore: { getters: { isAppInBackground: () => true } } }),
  })
  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await settle(HttpClient.http({ url }))).toMatchObject({ reason: { type: 'cancelRequest' } })
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
  HttpClient.init({
    store: createStoreForTest({ ContextStore: { getters: { isAppInBackground: () => false } } }),
  })
})

test.each([
  { name: 'http without a time-out', send: () => HttpClient.http({ url }), limit: 10000 },
  { name: 'http with its own', send: () => HttpClient.http({ url, timeout: 30000 }), limit: 30000 },
  { name: 'get ignores `timeout`', send: () => HttpClient.get(url, { timeout: 30000 }), limit: 10000 },
  { name: 'get reads `maxTimeout`', send: () => HttpClient.get(url, { maxTimeout: 60000 }), limit: 60000 },
])('$name ends after $limit ms, also while the body arrives', async ({ send, limit }) => {
  fetched.mockImplementation(async (address, init) => {
    if (String(address).includes('healthcheck')) return answer({ status: 'OK' })()
    const body = new ReadableStream({
      start: (stream) => init?.signal?.addEventListener('abort', () => stream.error(new Error('aborted'))),
    })
    return new Response(body)
  })
  const failed = vi.fn()
  send().catch(failed)
  await vi.advanceTimersByTimeAsync(limit - 1)
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(failed).toHaveBeenCalledWith(
    expect.objectContaining({ message: expect.stringContaining('Network Error') }),
  )
})

test.each([
  { name: 'behind the files of a book', file: 4000, online: true },
  { name: 'behind nothing', file: 0, online: false },
])('a late answer $name: online $online, and who asks anew is told', async ({ file, online }) => {
  const late = `${url}/late`
  fetched.mockImplementation((address, init) =>
    address === late ? never(address, init) : answer({ status: 'OK' })(),
  )
  const book = PromiseUtils.wait(file).then(() => HttpClient.get(url, { patience: 30000 }))
  const other = PromiseUtils.wait(5000).then(() => HttpClient.get(url))
  const failure = expect(HttpClient.get(late)).rejects.toMatchObject({ type: 'networkError' })
  await vi.advanceTimersByTimeAsync(10000)
  await Promise.all([failure, book, other])
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(online)
  const notifyFn = vi.fn()
  OnlineStatusMonitor.register({ id: 'late', notifyFn })
  await vi.advanceTimersByTimeAsync(10000)
  expect(notifyFn).toHaveBeenCalledWith(true)
  OnlineStatusMonitor.unregister('late')
})

test.each([
  { name: 'a file', patience: 30000, limit: 40 },
  { name: 'a download', patience: Infinity, limit: 610 },
])('while others arrive, $name that never comes ends after $limit s', async ({ patience, limit }) => {
  const late = `${url}/late`
  fetched.mockImplementation((address, init) =>
    address === late ? never(address, init) : answer({ status: 'OK' })(),
  )
  const failed = vi.fn()
  HttpClient.get(late, { patience }).catch(failed)
  for (let second = 0; second < limit - 1; second += 1) {
    await HttpClient.get(url)
    await vi.advanceTimersByTimeAsync(1000)
  }
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1000)
  expect(failed).toHaveBeenCalled()
})

test('a long time-out waits for a slow line, not for one that is dead', async () => {
  fetched.mockImplementation(never)
  const response = HttpClient.get(url, { maxTimeout: 60000 })
  const failure = expect(response).rejects.toMatchObject({ type: 'networkError' })
  await vi.advanceTimersByTimeAsync(20000)
  await failure
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
})
