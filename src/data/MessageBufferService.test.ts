/*
 * Checks when buffered log messages are sent and which messages each request contains. Time is
 * faked, and each call of the replaced `HttpClient.send` returns a promise that stays open until
 * `respondToAll` settles it, so a test can push or flush while a request is under way. The buffer
 * and the timers of the service are module state that the tests share. They must be emptied after
 * each test, or leftover messages would appear in the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Message } from '@/core/logging/Message'
import { PromiseUtils, type Deferred } from '@/core/utilities/PromiseUtils'
import { createResponseForTest } from '@/data/createResponseForTest'
import type { HttpResponse } from '@/data/fetchResponse'
import { HttpClient } from '@/data/HttpClient'
import { MessageBufferService } from '@/data/MessageBufferService'

let responses: Deferred<HttpResponse<never>>[] = []

const send = vi.spyOn(HttpClient, 'send').mockImplementation(() => {
  const response = PromiseUtils.createDeferred<HttpResponse<never>>()
  responses.push(response)
  return response.promise
})

function push(text: string, level = 'INFO'): void {
  const params = { level, windowId: '', url: '' }
  MessageBufferService.push({ type: 'Log', text, params, timestamp: 0 })
}

const sentTexts = (): string[][] =>
  send.mock.calls.map(([{ data }]) => (data as Message[]).map(({ text }) => text))

async function respondToAll(isSuccessful = true): Promise<void> {
  responses.forEach(({ resolve, reject }) =>
    isSuccessful ? resolve(createResponseForTest()) : reject(new Error('no network')),
  )
  responses = []
  // Lets the promise callbacks run, so that the service has removed the sent messages or started
  // its retry timer before the test goes on.
  await vi.advanceTimersByTimeAsync(0)
}

beforeEach(() => {
  vi.useFakeTimers()
  MessageBufferService.init({ serverUrl: '/server/' }, 'r1')
})

// The order matters: 20 s are enough for a waiting pause or retry to send what is left, and only
// the answer to that request empties the buffer. Real timers come last, because the steps before
// need the fake ones.
afterEach(async () => {
  await vi.advanceTimersByTimeAsync(20_000)
  await respondToAll()
  send.mockClear()
  vi.useRealTimers()
})

test('messages are sent together, 5 s after the last one, each with its run id', async () => {
  push('a')
  await vi.advanceTimersByTimeAsync(4000)
  // The run id is copied into a message when it is pushed, so "a" keeps `r1`.
  MessageBufferService.setRunId('r2')
  push('b')
  await vi.advanceTimersByTimeAsync(4999)
  expect(send).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(send).toHaveBeenCalledExactlyOnceWith({
    method: 'put',
    url: '/server/rest/message',
    data: [
      expect.objectContaining({ text: 'a', runId: 'r1' }),
      expect.objectContaining({ text: 'b', runId: 'r2' }),
    ],
  })
})

test('a fatal message is sent after 100 ms, and a full buffer of 100 messages immediately', async () => {
  push('a')
  push('b', 'FATAL')
  await vi.advanceTimersByTimeAsync(100)
  await respondToAll()
  for (let count = 1; count <= 100; count += 1) push('c')
  await vi.advanceTimersByTimeAsync(0)
  expect(sentTexts().map(({ length }) => length)).toEqual([2, 100])
})

test('messages that `flushSync` has sent are not sent again', async () => {
  push('a')
  MessageBufferService.flush()
  await vi.advanceTimersByTimeAsync(0)
  push('b')
  // Sends "a" again together with "b", because "a" stays in the buffer until the first request is
  // answered.
  void MessageBufferService.flushSync()
  push('c')
  await respondToAll()
  await vi.advanceTimersByTimeAsync(5000)
  expect(sentTexts()).toEqual([['a'], ['a', 'b'], ['c']])
})

test('after a failure, all messages in the buffer are sent 20 s later', async () => {
  push('a')
  await vi.advanceTimersByTimeAsync(5000)
  push('b')
  await respondToAll(false)
  // The pause after "b" ends before the 20 s of the first failure. Its flush cancels that retry,
  // so the next 20 s count from the second failure.
  await vi.advanceTimersByTimeAsync(5000)
  expect(sentTexts()).toEqual([['a'], ['a', 'b']])
  await respondToAll(false)
  await vi.advanceTimersByTimeAsync(19_999)
  expect(send).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(sentTexts().at(-1)).toEqual(['a', 'b'])
})
