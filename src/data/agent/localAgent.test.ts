import { expect, onTestFinished, test, vi } from 'vitest'
import { createContextForTest } from '@/core/configuration/createContextForTest'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentStorage } from '@/data/agent/agentStorage'
import { pendingGuestWork } from '@/data/agent/pendingGuestWork'
import { localAgent } from '@/data/agent/localAgent'
import { saveSentState } from '@/data/agent/unsentDocuments'
import { createResponseForTest } from '@/data/createResponseForTest'
import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'

const createUser = (name: string) => ({ sync: { user: `${name}${Date.now()}`, pass: 'p', prefix: 'x' } })

function startAgent() {
  const request = vi.spyOn(RestClient, 'restRequest').mockResolvedValue(createResponseForTest([]))
  const startSync = vi.spyOn(agentStorage, 'startSync').mockResolvedValue(undefined)
  onTestFinished(() => void vi.restoreAllMocks())
  localAgent.init(createContextForTest())
  return { request, startSync }
}

test('a request waits for the databases of a user who signs in while those of the guest are opened', async () => {
  startAgent()
  const opened = localAgent.setCredentials({ ...createUser('guest'), active: ApprovalStatuses.UNKNOWN })
  const isAllowed = localAgent.isAllowRequest('get', 'UserPublication', 'getRecentBooks')
  await Promise.all([opened, localAgent.setCredentials(createUser('ben'))])
  expect(await isAllowed).toBe(true)
})

test('a request after a sign-out waits for the next user', async () => {
  startAgent()
  await localAgent.setCredentials(createUser('cleo'))
  await localAgent.logout(false, { discard: true })
  const isAllowed = localAgent.isAllowRequest('get', 'UserPublication', 'getRecentBooks')
  await localAgent.setCredentials({ ...createUser('guest'), active: ApprovalStatuses.UNKNOWN })
  expect(await isAllowed).toBe(true)
})

test('a sign-out waits for a running request, so that its change is kept', async () => {
  startAgent()
  const dan = createUser('dan')
  await localAgent.setCredentials(dan)
  const database = agentStorage.db.userRW()
  // Without this, the sign-out would keep the whole database, because it would not know what the server has.
  await saveSentState(database.pouch, { sequence: 0 })
  let signedOut: Promise<void> | undefined
  vi.spyOn(database, 'getAllByPrefix').mockImplementationOnce(async () => {
    signedOut = localAgent.logout(false)
    await Promise.race([signedOut, PromiseUtils.wait(500)])
    return []
  })
  const favourite = { id: 'b1', type: 'Book' }
  await localAgent.localRequest('post', 'FavouritePublications', 'addPublicationToFavourites', favourite)
  await signedOut
  await localAgent.setCredentials(dan)
  expect(await agentStorage.db.userRW().getAll()).toMatchObject([{ favouritePubsMap: { b1: favourite } }])
})

test('documents that arrive from the server after another user has signed in are not saved for that user', async () => {
  const { request, startSync } = startAgent()
  const ann = createUser('ann')

  const dump = PromiseUtils.createDeferred<HttpResponse<never>>()
  request.mockReturnValueOnce(dump.promise)
  const opened = localAgent.setCredentials(
    { ...createUser('guest'), active: ApprovalStatuses.UNKNOWN },
    { startWithInitData: true },
  )
  await expect.poll(() => request.mock.calls.length).toBeGreaterThan(0)
  await localAgent.setCredentials(ann)
  dump.resolve(createResponseForTest([{ doc: { _id: 'tags-1', _rev: '1-a', type: 'tags' } }]))
  await opened

  expect(await agentStorage.db.userRW().getAll()).toEqual([])
  expect(startSync.mock.lastCall).toEqual([ann.sync])
})

test('the documents are loaded only once if the credentials of the same user are set several times', async () => {
  const { request } = startAgent()
  const eve = { ...createUser('eve'), active: ApprovalStatuses.APPROVED }
  pendingGuestWork.save({ owner: eve.sync.user, withGuest: false })
  await Promise.all([
    localAgent.setCredentials(eve, { startWithInitData: true }),
    localAgent.setCredentials(eve),
    localAgent.setCredentials(eve),
  ])
  expect(request.mock.calls.map(([, , action]) => action)).toEqual(['getInitDump', 'getInitPublicationsDump'])
})

test("a guest's work is not merged before the documents of the account are complete", async () => {
  const { request } = startAgent()
  const mergeGuestWork = vi.spyOn(agentStorage, 'mergeGuestWork')
  const fay = { ...createUser('fay'), active: ApprovalStatuses.APPROVED }
  pendingGuestWork.save({ owner: fay.sync.user, withGuest: false })
  request.mockRejectedValueOnce(new Error('no connection'))
  await localAgent.setCredentials(fay, { startWithInitData: true })
  expect(mergeGuestWork).not.toHaveBeenCalled()
  await localAgent.setCredentials(fay)
  expect(mergeGuestWork).toHaveBeenCalledOnce()
})

test('the documents of an account load completely on a slow connection', async () => {
  vi.useFakeTimers()
  onTestFinished(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })
  RestClient.init({ serverUrl: '/', parameters: { EpubConfig: { CouchPath: 'couch' } } })
  const dump = [{ doc: { _id: 'tags-1', type: 'tags' } }]
  // The text arrives after 8 s and the end of the response after 16 s. Other responses have 10 s in total.
  const respondSlowly = async (_url: unknown, init?: RequestInit) =>
    new Response(
      new ReadableStream({
        async start(stream) {
          init?.signal?.addEventListener('abort', () => stream.error(new Error('aborted')))
          await PromiseUtils.wait(8000)
          stream.enqueue(new TextEncoder().encode(JSON.stringify(dump)))
          await PromiseUtils.wait(8000)
          stream.close()
        },
      }),
    )
  vi.spyOn(window, 'fetch').mockImplementation(respondSlowly)
  const handleDump = vi.fn()
  void localAgent.getInitData().then(handleDump)
  await vi.advanceTimersByTimeAsync(16_000)
  await expect.poll(() => handleDump.mock.calls).toEqual([[dump]])
})

test('after 30 s, changes are saved on the device and sent at the sign-out, even if the documents of the account are still loading', async () => {
  const { request } = startAgent()
  request.mockReturnValue(new Promise(() => undefined))
  const wait = vi.spyOn(PromiseUtils, 'wait').mockResolvedValue(undefined)
  const gil = createUser('gil')
  void localAgent.setCredentials(gil, { startWithInitData: true })
  await expect.poll(() => request.mock.calls.length).toBe(2)
  expect(await localAgent.isAllowRequest('post', 'BookmarksController', 'set')).toBe(true)

  // Otherwise, the sign-out would not wait for the document server.
  wait.mockRestore()
  const fetch = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  await localAgent.logout(false)
  const urls = fetch.mock.calls.map(([url]) => String(url))
  expect(urls).toContainEqual(expect.stringContaining(`/xuser_${gil.sync.user}_rw/`))
})
