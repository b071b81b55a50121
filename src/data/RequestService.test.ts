/*
 * Checks whether `RequestService` takes an answer from the device or from the server, and what the
 * caller gets when one of them refuses or fails. The device is played by two spied methods of
 * `agentService` and the server by a replaced `fetch`, so the real `RestClient` runs in between
 * and must be initialized first, because its requests wait for that. Before each test, the mode is
 * "reader" and both sides answer successfully, with different data that shows where a response
 * came from.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createFailure } from '@/data/agent/agentFailures'
import { agentService } from '@/data/agent/agentService'
import { reloadPage } from '@/data/agent/reloadPage'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

vi.mock('@/data/agent/reloadPage', () => ({ reloadPage: vi.fn() }))

const fetchSpy = vi.spyOn(window, 'fetch')
const isAllowed = vi.spyOn(agentService, 'isAllowRequest')
const localRequest = vi.spyOn(agentService, 'localRequest')
const request = (options = {}) =>
  RequestService.request('get', 'Compilations', 'getAllCompilations', {}, options)
/**
 * The status looks successful, so `ok` is the only field besides the missing data that tells a
 * caller that nothing was processed.
 */
const emptyResponse = { ok: false, status: 200, statusText: 'OK', data: null }

beforeAll(() => {
  // Only this controller has a path. Requests to another one, such as "UserProgress", count as
  // unsupported.
  const EpubConfig = { CompilationsPath: 'rest/compilations' }
  RestClient.init({ serverUrl: 'https://server.test/', parameters: { EpubConfig } })
})

beforeEach(() => {
  vi.clearAllMocks()
  RequestService.init({ mode: 'reader' })
  // Creates a new response for each call, because the body of a `Response` can be read only once.
  fetchSpy.mockImplementation(async () => new Response('["server"]'))
  isAllowed.mockResolvedValue(true)
  localRequest.mockResolvedValue(agentService.createFakeAjaxResponse()(['device']))
})

test('a request is answered by the device, except with `forceOnline` or in the editor', async () => {
  expect(await request()).toEqual({ ok: true, status: 200, statusText: 'OK', data: ['device'] })
  expect(fetchSpy).not.toHaveBeenCalled()
  expect(await request({ forceOnline: true })).toMatchObject({ ok: true, data: ['server'] })
  RequestService.init({ mode: 'editor' })
  expect(await request()).toMatchObject({ data: ['server'] })
  expect(fetchSpy).toHaveBeenCalledTimes(2)
})

test.each([
  ['error', 500, { data: ['server'] }],
  ['conflict', 409, emptyResponse],
])(
  'a request that fails on the device is sent to the server, except after a conflict: %s',
  async (name, status, response) => {
    localRequest.mockRejectedValue(createFailure(status, name))
    expect(await request()).toMatchObject(response)
  },
)

test('the page is reloaded if the database is broken, but not if the device is full', async () => {
  const broken = createFailure(500, 'indexed_db_went_bad')
  // This failure has the name of a broken database and the reason of a full device. It is rejected
  // without a reload only if the check for a full device comes first.
  localRequest.mockRejectedValueOnce({ ...broken, name: broken.name, reason: 'QuotaExceededError' })
  await expect(request()).rejects.toMatchObject({ reason: 'QuotaExceededError' })
  expect(reloadPage).not.toHaveBeenCalled()
  localRequest.mockRejectedValueOnce(broken)
  expect(await request()).toEqual(emptyResponse)
  expect(reloadPage).toHaveBeenCalledOnce()
  expect(fetchSpy).not.toHaveBeenCalled()
})

// In the last two rows the status is 200, so the refusal can be seen only in the body. The data is
// still passed on to the caller.
test.each([
  [400, '{}', emptyResponse],
  [501, '{}', emptyResponse],
  [200, '{"message":"no"}', { ok: false, data: { message: 'no' } }],
  [200, '{"status":"ERROR"}', { ok: false }],
])('a server response with status %i and body %s is not ok', async (status, body, response) => {
  isAllowed.mockResolvedValue(false)
  fetchSpy.mockImplementation(async () => new Response(body, { status }))
  expect(await request()).toMatchObject(response)
  // A refusal shows that the server was reached, so it must not count as a lost connection.
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('a request that neither the device nor the server supports returns an empty response', async () => {
  isAllowed.mockResolvedValue(false)
  expect(await RequestService.request('get', 'UserProgress', 'allBooksProgress')).toEqual(emptyResponse)
  expect(fetchSpy).not.toHaveBeenCalled()
})
