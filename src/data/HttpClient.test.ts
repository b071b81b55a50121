import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { savedLogs } from '@/core/logging/savedLogs'
import { toLogText } from '@/core/logging/toLogText'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { HttpClient } from '@/data/HttpClient'
import { lastArrival } from '@/data/requestTimeouts'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const url = 'https://server.test/rest'
/** In ms. A health check after a request that was aborted takes at most this time. */
const CHECK_LIMIT = 3000
const fetchSpy = vi.spyOn(window, 'fetch')
const respondWith =
  (body: unknown, status = 200) =>
  async () =>
    new Response(JSON.stringify(body), { status })
/** A response that never arrives. */
const respondNever = (_url: unknown, init?: RequestInit) =>
  new Promise<Response>((_resolve, reject) =>
    init?.signal?.addEventListener('abort', () => reject(init.signal?.reason)),
  )

/** A response whose body never arrives. */
const respondWithoutBody = async (_url: unknown, init?: RequestInit) =>
  new Response(
    new ReadableStream({
      start: (stream) => init?.signal?.addEventListener('abort', () => stream.error(new Error('aborted'))),
    }),
  )

/** Waits while a failed request and then the health check are repeated, and returns the result of the request. */
async function settle<T>(response: Promise<T>): Promise<PromiseSettledResult<T> | undefined> {
  const settling = Promise.allSettled([response])
  await vi.advanceTimersByTimeAsync(200)
  return (await settling)[0]
}

beforeEach(() => {
  vi.useFakeTimers()
  // Each test has its own fake clock, so the times from the previous test could be in the future.
  Object.assign(lastArrival, { ofAnyData: -Infinity, ofFile: -Infinity })
  // Removes the random part of the pauses between health checks.
  vi.spyOn(Math, 'random').mockReturnValue(0)
  OnlineStatusMonitor.setOnline()
})

afterEach(async () => {
  // Ends the health checks that a test has started, and lets the client forget their pauses.
  fetchSpy.mockImplementation(respondWith({ status: 'OK' }))
  await vi.advanceTimersByTimeAsync(60000 + 60000)
  vi.useRealTimers()
})

test.each([
  { status: 400, expectedStatuses: [], type: 'unsupportedRestRequest', online: true },
  { status: 501, expectedStatuses: [], type: 'unsupportedRestRequest', online: true },
  { status: 404, expectedStatuses: [], type: 'networkError', online: false },
  { status: 404, expectedStatuses: [404], type: 'unsupportedRestRequest', online: true },
  { status: 500, expectedStatuses: [404], type: 'networkError', online: false },
])(
  'if the server responds to everything with status $status, a request fails with $type (expected statuses: $expectedStatuses, still online: $online)',
  async ({ status, expectedStatuses, type, online }) => {
    fetchSpy.mockImplementation(respondWith({}, status))
    await expect(HttpClient.http({ url, expectedStatuses })).rejects.toMatchObject({
      type,
      request: { status },
    })
    expect(OnlineStatusMonitor.checkIsOnline()).toBe(online)
  },
)

test.each([
  ['a GET request gets the status 503', 'get', respondWith({}, 503)],
  ['a GET request gets the status 404', 'get', respondWith({}, 404)],
  ['a POST request gets the status 429', 'post', respondWith({}, 429)],
  ['the browser blocks a GET request', 'get', () => Promise.reject(new TypeError('Failed to fetch'))],
])(
  'if %s while the server is healthy, the application stays online, and listeners can repeat the request with growing pauses',
  async (_title, method, respond) => {
    fetchSpy.mockImplementation((requestUrl) =>
      requestUrl === url ? respond() : respondWith({ status: 'OK' })(),
    )
    let requests = 0
    const statuses = new Set<boolean>()
    const request = () => {
      requests += 1
      HttpClient.http({ url, method }).catch(() => undefined)
    }
    const notifyFn = (isOnline: boolean): void => {
      statuses.add(isOnline)
      request()
    }
    OnlineStatusMonitor.register({ id: 'repeated', notifyFn })
    request()
    await vi.advanceTimersByTimeAsync(300_000)
    OnlineStatusMonitor.unregister('repeated')
    // After 0, 10, 30, 60, 100, 150, 210 and 270 s.
    expect(requests).toBe(8)
    expect(statuses).toEqual(new Set([true]))
  },
)

test('a failed request switches the application offline and logs why, if a web page arrives instead of the health check', async () => {
  const addLog = vi.spyOn(savedLogs, 'add')
  fetchSpy.mockImplementation(async (requestUrl) =>
    requestUrl === url ? new Response('', { status: 511 }) : new Response('<!doctype html>'),
  )
  await expect(HttpClient.get(url)).rejects.toThrow('511')
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
  expect(addLog.mock.lastCall?.[2]).toContain('"healthcheck" has answered with status 200')
})

test('the log text of a failure contains the URL, but not the data that was sent', async () => {
  fetchSpy.mockImplementation(respondWith({}, 400))
  const failure: unknown = await HttpClient.http({ url, params: { word: 'private' } }).catch((error) => error)
  expect(toLogText([failure])).toBe(`Request failed with status code 400 unsupportedRestRequest 400 ${url}`)
})

test('after a lost connection, requests are refused until the server is healthy', async () => {
  fetchSpy.mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await settle(HttpClient.get(url))).toMatchObject({ reason: { type: 'networkError' } })
  fetchSpy.mockClear()
  await expect(HttpClient.http({ url })).rejects.toThrow('in offline mode')
  expect(fetchSpy).not.toHaveBeenCalled()

  fetchSpy.mockImplementation(respondWith({ status: 'starting' }))
  await vi.advanceTimersByTimeAsync(10000)
  expect(fetchSpy).toHaveBeenCalledOnce()
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
  fetchSpy.mockImplementation(respondWith({ status: 'OK' }))
  await vi.advanceTimersByTimeAsync(19999)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('a health check without a response is followed by another one', async () => {
  fetchSpy.mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await settle(HttpClient.http({ url }))).toMatchObject({ status: 'rejected' })
  fetchSpy.mockImplementation(respondNever)
  await vi.advanceTimersByTimeAsync(10000 + 10000)
  fetchSpy.mockImplementation(respondWith({ status: 'OK' }))
  await vi.advanceTimersByTimeAsync(20000)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('a GET request that the browser has aborted is repeated and does not count as a lost connection', async () => {
  fetchSpy.mockImplementation(respondWith({ status: 'OK' }))
  fetchSpy.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect(await settle(HttpClient.get(url))).toMatchObject({ value: { data: { status: 'OK' } } })
  fetchSpy.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await expect(HttpClient.http({ url, method: 'post' })).rejects.toThrow('Network Error')
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('a failed POST request rejects only after the connection has been checked', async () => {
  fetchSpy.mockRejectedValue(new TypeError('Failed to fetch'))
  const isOnline = HttpClient.http({ url, method: 'post' }).catch(() => OnlineStatusMonitor.checkIsOnline())
  expect(await settle(isOnline)).toMatchObject({ value: false })
})

test.each([
  { reason: { type: 'cancelRequest' }, online: true },
  { reason: 'too slow', online: false },
])(
  'a request that is canceled with the reason $reason rejects with this reason (still online: $online)',
  async ({ reason, online }) => {
    fetchSpy.mockImplementation(respondNever)
    const response = HttpClient.http({ url })
    const failure = expect(response).rejects.toMatchObject({ message: reason })
    response.cancel(reason)
    await vi.advanceTimersByTimeAsync(CHECK_LIMIT)
    await failure
    expect(OnlineStatusMonitor.checkIsOnline()).toBe(online)
  },
)

/** Pauses or continues the phone application. */
const setPaused = (isPaused: boolean) =>
  HttpClient.init({
    store: createStoreForTest({ ContextStore: { getters: { isAppInBackground: () => isPaused } } }),
  })

test('a failure in the background does not switch the application offline', async () => {
  setPaused(true)
  fetchSpy.mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await settle(HttpClient.http({ url }))).toMatchObject({ reason: { type: 'cancelRequest' } })
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
  setPaused(false)
})

test('if the phone application is paused when failed requests should be repeated, the listeners are notified after the pause', async () => {
  fetchSpy.mockImplementation((requestUrl) =>
    requestUrl === url ? respondWith({}, 503)() : respondWith({ status: 'OK' })(),
  )
  await expect(HttpClient.get(url)).rejects.toThrow('503')
  const notifyFn = vi.fn()
  OnlineStatusMonitor.register({ id: 'paused', notifyFn })
  setPaused(true)
  fetchSpy.mockRejectedValue(new TypeError('Failed to fetch'))
  await vi.advanceTimersByTimeAsync(15_000)
  expect(notifyFn).not.toHaveBeenCalled()
  setPaused(false)
  fetchSpy.mockImplementation(respondWith({ status: 'OK' }))
  await vi.advanceTimersByTimeAsync(60_000)
  OnlineStatusMonitor.unregister('paused')
  expect(notifyFn.mock.calls).toEqual([[true]])
})

test.each([
  ['http without a timeout', 10000, () => HttpClient.http({ url })],
  ['http with a timeout', 30000, () => HttpClient.http({ url, timeout: 30000 })],
  ['get, which ignores `timeout`,', 10000, () => HttpClient.get(url, { timeout: 30000 })],
  ['get with `maxTimeout`', 60000, () => HttpClient.get(url, { maxTimeout: 60000 })],
])('%s rejects after %i ms if the body is incomplete', async (_request, limit, send) => {
  fetchSpy.mockImplementation(async (requestUrl, init) => {
    if (String(requestUrl).includes('healthcheck')) return respondWith({ status: 'OK' })()
    return respondWithoutBody(requestUrl, init)
  })
  const failed = vi.fn()
  send().catch(failed)
  await vi.advanceTimersByTimeAsync(limit - 1)
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  await expect
    .poll(() => failed.mock.calls)
    .toMatchObject([[{ message: expect.stringContaining('Network Error') }]])
})

test.each([
  ['while files arrive', true, 4000, respondNever, 0],
  ['although the server is healthy', true, 0, respondWith({ status: 'OK' }), 0],
  ['like the health check', false, 0, respondNever, CHECK_LIMIT],
])(
  'if a request times out %s, the online status is %s, and the next successful health check notifies the listeners',
  async (_condition, online, fileTime, respondToCheck, checkTime) => {
    fetchSpy.mockImplementation((requestUrl, init) =>
      (requestUrl === url ? respondNever : respondToCheck)(requestUrl, init),
    )
    const failed = vi.fn()
    HttpClient.get(url).catch(failed)
    await vi.advanceTimersByTimeAsync(fileTime)
    fetchSpy.mockImplementationOnce(respondWith({}))
    await HttpClient.get(`${url}/file`, { filePurpose: 'reading' })
    await vi.advanceTimersByTimeAsync(10000 - fileTime + checkTime)
    await expect.poll(() => failed.mock.calls).toMatchObject([[{ type: 'networkError' }]])
    expect(OnlineStatusMonitor.checkIsOnline()).toBe(online)
    const notifyFn = vi.fn()
    OnlineStatusMonitor.register({ id: 'late', notifyFn })
    fetchSpy.mockImplementation(respondWith({ status: 'OK' }))
    await vi.advanceTimersByTimeAsync(10000)
    await expect.poll(() => notifyFn.mock.calls).toEqual([[true]])
    OnlineStatusMonitor.unregister('late')
  },
)

/** Requests small data once a second. */
async function receiveOtherData(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second += 1) {
    await HttpClient.get(url)
    await vi.advanceTimersByTimeAsync(1000)
  }
}

test.each([
  ['file for reading', 'response', 10, 'reading', respondNever],
  ['file for reading', 'body', 20, 'reading', respondWithoutBody],
  ['download', 'response', 60, 'download', respondNever],
] as const)(
  'the request for a %s is repeated if its %s has not arrived after %i s, even if other requests receive data',
  async (_file, _lost, limit, filePurpose, respond) => {
    const fileUrl = `${url}/file`
    const responses = [respond, respondWith('text')]
    fetchSpy.mockImplementation((requestUrl, init) =>
      requestUrl === fileUrl ? responses.shift()!(requestUrl, init) : respondWith({ status: 'OK' })(),
    )
    const response = HttpClient.get(fileUrl, { filePurpose })
    await receiveOtherData(limit - 1)
    expect(responses).toHaveLength(1)
    await receiveOtherData(2)
    expect(await response).toMatchObject({ data: 'text' })
  },
)

test('a request for a file fails when neither it nor any other request has received data for 10 s', async () => {
  fetchSpy.mockImplementation((requestUrl, init) =>
    requestUrl === url ? respondWith({})() : respondNever(requestUrl, init),
  )
  await receiveOtherData(1)
  const failed = vi.fn()
  HttpClient.get(`${url}/file`, { filePurpose: 'reading' }).catch(failed)
  await receiveOtherData(5)
  await vi.advanceTimersByTimeAsync(8999)
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1 + CHECK_LIMIT)
  expect(failed).toHaveBeenCalledOnce()
})

test('if the response for a file is lost three times while other requests receive data, the request fails', async () => {
  fetchSpy.mockImplementation((requestUrl, init) =>
    requestUrl === url ? respondWith({})() : respondNever(requestUrl, init),
  )
  const failed = vi.fn()
  HttpClient.get(`${url}/file`, { filePurpose: 'reading' }).catch(failed)
  await receiveOtherData(10 + 20 + 39)
  expect(failed).not.toHaveBeenCalled()
  await receiveOtherData(2 + CHECK_LIMIT / 1000)
  expect(failed).toHaveBeenCalledOnce()
})

test('a download continues while the browser loads other files first', async () => {
  fetchSpy.mockImplementation((requestUrl, init) =>
    requestUrl === url ? respondWith({})() : respondNever(requestUrl, init),
  )
  const failed = vi.fn()
  HttpClient.get(`${url}/file`, { filePurpose: 'download' }).catch(failed)
  await receiveOtherData(60 + 120 + 600)
  expect(failed).not.toHaveBeenCalled()
})

test('a repeated request has the whole timeout again', async () => {
  let attempts = 0
  fetchSpy.mockImplementation(async () => {
    attempts += 1
    await PromiseUtils.wait(attempts === 1 ? 8000 : 3000)
    if (attempts === 1) throw new TypeError('The network has changed')
    return respondWith({ word: 'rain' })()
  })
  const response = HttpClient.get(url)
  await vi.advanceTimersByTimeAsync(11_100)
  expect(await response).toMatchObject({ data: { word: 'rain' } })
})

/** A response whose three parts arrive after 9, 18 and 27 s. */
const respondSlowly = async () =>
  new Response(
    new ReadableStream({
      async start(stream) {
        for (const part of ['"', 'slow', '"']) {
          await PromiseUtils.wait(9000)
          stream.enqueue(new TextEncoder().encode(part))
        }
        stream.close()
      },
    }),
  )

test('a file whose parts arrive slowly is requested only once, and the application stays online even if the health check is delayed', async () => {
  fetchSpy.mockClear()
  fetchSpy.mockImplementation((requestUrl, init) =>
    requestUrl === url ? respondSlowly() : respondNever(requestUrl, init),
  )
  const response = HttpClient.get(url, { filePurpose: 'reading', maxTimeout: 60000 })
  await vi.advanceTimersByTimeAsync(27000)
  expect(await response).toMatchObject({ data: 'slow' })
  expect(fetchSpy.mock.calls.filter(([requestUrl]) => requestUrl === url)).toHaveLength(1)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('a late POST request does not switch the application offline while a file is arriving slowly', async () => {
  fetchSpy.mockImplementation((requestUrl, init) =>
    requestUrl === url ? respondSlowly() : respondNever(requestUrl, init),
  )
  const file = HttpClient.get(url, { filePurpose: 'reading', maxTimeout: 60000 })
  const failure = expect(HttpClient.http({ url: `${url}/save`, method: 'post' })).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(10000 + CHECK_LIMIT)
  await failure
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
  await vi.advanceTimersByTimeAsync(14000)
  await file
})

test('a request with a long timeout rejects early if the server cannot be reached', async () => {
  fetchSpy.mockImplementation(respondNever)
  const response = HttpClient.get(url, { maxTimeout: 60000 })
  const failure = expect(response).rejects.toMatchObject({ type: 'networkError' })
  await vi.advanceTimersByTimeAsync(20000)
  await failure
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
})
