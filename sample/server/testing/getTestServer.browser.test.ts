/*
 * Exercises the test server from a real browser, where fetches use relative URLs and the browser
 * itself keeps the cookie that selects the back end. The tests cover altered, held and refused
 * requests, and a generated book's audio.
 */
import { beforeEach, expect, test } from 'vitest'
import type { FileMap } from '../../library/publishing/writePublication'
import { getTestServer } from './getTestServer'

const server = getTestServer()

// A new back end for each test keeps interceptions and recorded requests from carrying over.
beforeEach(() => server.startNewBackEnd())

const fetchHealth = (): Promise<Response> => fetch('/server/healthcheck')

test('an intercepted response can be replaced, cut off or lost', async () => {
  const url = 'healthcheck'
  // All three match the same URL and apply once each, so the fetches below use them up in this
  // order, and the fourth gets the real response.
  await server.call('intercept', { url, times: 1, response: { status: 400, body: {} } })
  await server.call('intercept', { url, times: 1, cutAfterBytes: 5 })
  await server.call('intercept', { url, times: 1, loseResponse: true })
  expect((await fetchHealth()).status).toBe(400)
  // The first five bytes of `{"status":"OK"}`.
  expect(await (await fetchHealth()).text()).toBe('{"sta')
  await expect(fetchHealth()).rejects.toThrow()
  expect(await (await fetchHealth()).json()).toEqual({ status: 'OK' })
})

test('a request on hold gets its response only after `stopIntercepting`', async () => {
  await server.call('intercept', { url: 'healthcheck', hold: true })
  const responses: string[] = []
  // Not awaited here, since it cannot settle before `stopIntercepting` is called.
  const whenReleased = fetchHealth().then(() => responses.push('on hold'))
  await fetch('/server/artifacts.json')
  responses.push('other')
  await server.call('stopIntercepting')
  await whenReleased
  expect(responses).toEqual(['other', 'on hold'])
})

test('requests to an unreachable server fail and are not recorded', async () => {
  await server.call('consumeRequests')
  await fetch('/server/rest/message', { method: 'PUT', body: '[]' })
  await server.call('setReachable', { isReachable: false })
  // The connection is closed before the request is recorded, so the list below contains just the
  // PUT.
  await expect(fetchHealth()).rejects.toThrow()
  await server.call('setReachable', { isReachable: true })
  expect(await server.call('consumeRequests')).toEqual([
    { method: 'PUT', url: '/server/rest/message', body: '[]' },
  ])
})

test('a generated book has audio that browsers can play', async () => {
  const id = await server.call('addBook', { words: 60, chapters: 1 })
  const { map } = (await (await fetch(`/server/files/${id}/publication.json`)).json()) as FileMap
  const audio = new Audio(`/server/files/${id}/${map['para_1.m4a']}`)
  await new Promise((resolve, reject) => {
    // `duration` is NaN until the metadata has loaded.
    audio.onloadedmetadata = resolve
    audio.onerror = () => reject(new Error(audio.error?.message))
  })
  expect(audio.duration).toBeGreaterThan(0.5)
})
