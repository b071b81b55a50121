import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createFailure } from '@/data/agent/agentFailures'
import { agentService } from '@/data/agent/agentService'
import { reloadPage } from '@/data/agent/reloadPage'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

vi.mock('@/data/agent/reloadPage', () => ({ reloadPage: vi.fn() }))

const fetched = vi.spyOn(window, 'fetch')
const isAllowed = vi.spyOn(agentService, 'isAllowRequest')
const local = vi.spyOn(agentService, 'localRequest')
const ask = (options = {}) => RequestService.request('get', 'Compilations', 'getAllCompilations', {}, options)
const empty = { ok: false, status: 200, statusText: 'OK', data: null }

beforeAll(() => {
  const EpubConfig = { CompilationsPath: 'rest/compilations' }
  RestClient.init({ serverUrl: 'https://server.test/', parameters: { EpubConfig } })
})

beforeEach(() => {
  vi.clearAllMocks()
  RequestService.init({ mode: 'reader' })
  fetched.mockImplementation(async () => new Response('["server"]'))
  isAllowed.mockResolvedValue(true)
  local.mockResolvedValue(agentService.createFakeAjaxResponse()(['device']))
})

test('the device answers, unless the server is asked for or the application edits', async () => {
  expect(await ask()).toEqual({ ok: true, status: 200, statusText: 'OK', data: ['device'] })
  expect(fetched).not.toHaveBeenCalled()
  expect(await ask({ forceOnline: true })).toMatchObject({ ok: true, data: ['server'] })
  RequestService.init({ mode: 'editor' })
  expect(await ask()).toMatchObject({ data: ['server'] })
  expect(fetched).toHaveBeenCalledTimes(2)
})

test.each([
  { name: 'is repeated by the server', failure: createFailure(500, 'error'), answer: { data: ['server'] } },
  { name: 'with a conflict ends here', failure: createFailure(409, 'conflict'), answer: empty },
])('a local request that fails $name', async ({ failure, answer }) => {
  local.mockRejectedValue(failure)
  expect(await ask()).toMatchObject(answer)
})

test('broken storage reloads the page, a full device does not', async () => {
  const broken = createFailure(500, 'indexed_db_went_bad')
  local.mockRejectedValueOnce({ ...broken, name: broken.name, reason: 'QuotaExceededError' })
  await expect(ask()).rejects.toMatchObject({ reason: 'QuotaExceededError' })
  expect(reloadPage).not.toHaveBeenCalled()
  local.mockRejectedValueOnce(broken)
  expect(await ask()).toEqual(empty)
  expect(reloadPage).toHaveBeenCalledOnce()
  expect(fetched).not.toHaveBeenCalled()
})

test.each([
  { name: 'status 400', response: () => new Response('{}', { status: 400 }), answer: empty },
  { name: 'status 501', response: () => new Response('{}', { status: 501 }), answer: empty },
  {
    name: 'a message',
    response: () => new Response('{"message":"no"}'),
    answer: { ok: false, data: { message: 'no' } },
  },
  { name: 'status ERROR', response: () => new Response('{"status":"ERROR"}'), answer: { ok: false } },
])('an answer of the server with $name is no success', async ({ response, answer }) => {
  isAllowed.mockResolvedValue(false)
  fetched.mockImplementation(async () => response())
  expect(await ask()).toMatchObject(answer)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('a controller without a path is answered by nobody', async () => {
  isAllowed.mockResolvedValue(false)
  expect(await RequestService.request('get', 'UserProgress', 'allBooksProgress')).toEqual(empty)
  expect(fetched).not.toHaveBeenCalled()
})
