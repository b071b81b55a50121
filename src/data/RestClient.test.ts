/*
 * Checks how `RestClient` turns a controller, an action and data into a URL and a body, and when
 * it sends a request twice. Only `fetch` is replaced, so `lastRequest` sees what leaves the real
 * client code. The run id and the session renewal are module state and must be reset after use: a
 * leftover run id would be added to the URLs that later tests compare.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { RestClient } from '@/data/RestClient'

const EpubConfig = { SessionPath: 'rest/session', ManageTestsPath: 'rest/manageTests' }
const server = 'https://server.test/'
const fetchSpy = vi.spyOn(window, 'fetch')

beforeAll(() => {
  fetchSpy.mockImplementation(async () => new Response('{"valid":true}'))
  RestClient.init({ serverUrl: server, parameters: { EpubConfig } })
})

afterEach(() => {
  fetchSpy.mockClear()
  RestClient.setRunId('')
})

const lastRequest = () => {
  const [url, init] = fetchSpy.mock.lastCall ?? []
  return { url, method: init?.method, body: init?.body }
}

// Data goes into the query for "get" and "delete", and as JSON into the body for "post". In the
// query, a plain string becomes `id`, a list is sent as JSON and null is left out. In the "delete"
// row the action is missing: the object in its place is used as the data, and the path ends with a
// slash.
test.each([
  { request: ['get', 'Session', 'info', {}], url: 'rest/session/info' },
  { request: ['get', 'Session', 'info', 'b1'], url: 'rest/session/info?id=b1' },
  { request: ['get', 'Session', 'info', { a: [1], b: null }], url: 'rest/session/info?a=%5B1%5D' },
  { request: ['delete', 'Session', { sessionId: 's1' }], url: 'rest/session/?sessionId=s1' },
  { request: ['post', 'Session', 'info', { a: 1 }], url: 'rest/session/info', body: '{"a":1}' },
  { request: ['post', 'Session', 'info', 'b1'], url: 'rest/session/info', body: '"b1"' },
  { request: ['post', 'Session', 'info'], url: 'rest/session/info' },
] as const)('the request $request is sent to $url', async ({ request, url, ...rest }) => {
  const [method, controller, action, data] = request
  const { data: received } = await RestClient.restRequest(method, controller, action, data)
  expect(received).toEqual({ valid: true })
  const body = 'body' in rest ? rest.body : undefined
  expect(lastRequest()).toEqual({ url: server + url, method: method.toUpperCase(), body })
})

test('URLs contain the run id, also after an existing query', () => {
  RestClient.setRunId('r1')
  expect(RestClient.getUrlString('Session', 'info')).toBe(`${server}rest/session/info?RunId=r1`)
  expect(RestClient.getUrlString('Session', 'info?a=1')).toBe(`${server}rest/session/info?a=1&RunId=r1`)
})

test('a file is sent unchanged, and the browser sets its content type', async () => {
  const file = new Blob(['x'], { type: 'image/png' })
  // Because `fileType` is set, the options are sent in the query and the body stays free for the
  // file.
  await RestClient.restRequest('post', 'ManageTests', 'uploadAttachment', file, { fileType: file.type })
  expect(lastRequest()).toMatchObject({ url: expect.stringMatching(/\?fileType=image%2Fpng$/), body: file })
  expect(new Headers(fetchSpy.mock.lastCall?.[1]?.headers).has('Content-Type')).toBe(false)
})

test('a request that was refused while another one renewed the session is sent again', async () => {
  RestClient.setRunId('old')
  // Like the real function, returns whether the session of the refused request has been replaced.
  RestClient.setSessionRenewal(async (runId) => runId !== RestClient.getRunId())
  // The run id changes while the request is under way. The client remembers "old" as the id it
  // used, so the renewal compares "old" with "new" and returns true. The URL must then be built
  // again, as the first one still contains "old".
  fetchSpy.mockImplementationOnce(async () => {
    RestClient.setRunId('new')
    return new Response('{"message":"unknown run id"}')
  })
  const { data } = await RestClient.restRequest('post', 'ManageTests', 'save', {})
  // Comes before the checks, so that a failing one cannot leave the renewal set for the next test.
  RestClient.setSessionRenewal(undefined)
  expect(data).toEqual({ valid: true })
  expect(lastRequest().url).toMatch(/RunId=new$/)
})

// The error is thrown while the URL is built. `RequestService` recognizes it by its `type`.
test('a request to a controller without a path is rejected and not sent', async () => {
  await expect(RestClient.restRequest('get', 'UserProgress', 'allBooksProgress')).rejects.toMatchObject({
    message: 'Incorrect controller passed: UserProgress action: allBooksProgress',
    type: 'unsupportedRestRequest',
  })
  expect(fetchSpy).not.toHaveBeenCalled()
})
