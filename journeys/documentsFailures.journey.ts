import { expect, test } from 'vitest'
import { waitForSync } from './documents/waitForSync'
import { materials } from './documents/materials'
import { useDocumentsPage, type Device } from './documents/useDocumentsPage'

const documents = useDocumentsPage()

/** Signs in a user and waits until the device and the server have the same bookmark "x". */
async function openSyncedDevice() {
  const backEnd = await documents.startBackEnd()
  const session = await backEnd.server.call('signIn', { id: 'ann' })
  const device = await backEnd.openDevice()
  await device.signIn(session)
  await materials.addBookmark(device, 'x')
  await waitForSync(backEnd, session, [device])
  return { backEnd, session, device }
}

const requestCompilations = (device: Device, forceOnline = false) =>
  device.request('get', 'Compilations', 'getAllCompilations', undefined, { forceOnline })

test('requests wait for the sign-in and are then answered on the device', async () => {
  const { server, openDevice } = await documents.startBackEnd()
  const device = await openDevice()
  let isAnswered = false
  const firstResponse = requestCompilations(device).finally(() => (isAnswered = true))
  const session = await server.call('signIn', { id: 'ann' })
  expect(isAnswered).toBe(false)
  await device.signIn(session)
  expect(await firstResponse).toEqual({ ok: true, status: 200, statusText: 'OK', data: [] })

  const consumeServerRequests = async () => {
    const requests = await server.call('consumeRequests')
    return requests.filter(({ url }) => url.includes('compilations/getAllCompilations'))
  }
  expect(await consumeServerRequests()).toEqual([])
  await requestCompilations(device, true)
  expect(await consumeServerRequests()).toHaveLength(1)
})

test('a note from a device that was started offline reaches the other device when both are online', async () => {
  const backEnd = await documents.startBackEnd()
  const session = await backEnd.server.call('signIn', { id: 'ann' })
  const [first, second] = await Promise.all([backEnd.openDevice(), backEnd.openDevice()])
  await Promise.all([first.signIn(session), second.signIn(session)])
  await materials.saveNotes(first, [{ id: 1 }])
  await waitForSync(backEnd, session, [first, second])

  await first.page.reload()
  await first.page.waitForFunction(() => 'documents' in window)
  await first.setOffline(true)
  await first.signIn(session)
  const { annotations } = await materials.read(first)
  expect(annotations).toEqual([{ id: 1 }])
  expect(await materials.saveNotes(first, [...annotations, { id: 2 }])).toMatchObject({ ok: true })
  await first.setOffline(false)
  await waitForSync(backEnd, session, [first, second])
  expect((await materials.read(second)).annotations).toHaveLength(2)
})

test('two tabs that start at the same time keep the changes of both, and sign out together', async () => {
  const backEnd = await documents.startBackEnd()
  const session = await backEnd.server.call('signIn', { id: 'ann' })
  const first = await backEnd.openDevice()
  const other = await first.openTab()
  await Promise.all([first.signIn(session), other.signIn(session)])
  await Promise.all([
    materials.addBookmark(first, 'x'),
    materials.addBookmark(other, 'y'),
    materials.saveNotes(first, [{ id: 1 }]),
    materials.saveNotes(other, [{ id: 2 }]),
  ])
  for (const tab of [first, other]) {
    const { annotations, bookmarks } = await materials.read(tab)
    expect([annotations.length, bookmarks.length]).toEqual([2, 2])
  }

  // The other tab signs out by reloading the page.
  const reload = other.page.waitForEvent('load')
  await first.signOut()
  await reload
})

test('unsent notes stay on the device while another user is signed in', async () => {
  const backEnd = await documents.startBackEnd()
  const [ann, ben] = await Promise.all(['ann', 'ben'].map((id) => backEnd.server.call('signIn', { id })))
  if (!ann || !ben) throw new Error('The sign-in has failed')
  const device = await backEnd.openDevice()
  await device.signIn(ann)
  await device.setOffline(true)
  const notes = [1, 2, 3].map((id) => ({ id, note: `of ann ${id}` }))
  await materials.saveNotes(device, notes)
  await device.signOut()

  await device.setOffline(false)
  await device.signIn(ben)
  expect((await materials.read(device)).annotations).toEqual([])
  await materials.saveNotes(device, [{ id: 4, note: 'of ben' }])
  expect(JSON.stringify(await device.readDocuments())).not.toContain('of ann')
  await device.signOut()

  await device.signIn(ann)
  expect((await materials.read(device)).annotations).toEqual(notes)
  expect(JSON.stringify(await waitForSync(backEnd, ann, [device]))).not.toContain('of ben')
  expect(JSON.stringify(await backEnd.readDocuments(ben))).toContain('of ben')
})

test('a note that the document server has refused is still on the device after signing out', async () => {
  const { backEnd, session, device } = await openSyncedDevice()

  const id = `usernotes-b1-userdefault_${session.user.sync.user}`
  const refusal = [{ id, error: 'forbidden', name: 'forbidden', reason: 'too long' }]
  await backEnd.server.call('intercept', {
    url: '_bulk_docs',
    times: 1,
    response: { status: 201, body: refusal },
  })
  await backEnd.server.call('consumeRequests')
  await materials.saveNotes(device, [{ id: 1 }])
  const requestLines: string[] = []
  /** Returns the requests since the refused one. */
  const readRequestsSinceRefusal = async () => {
    const requests = await backEnd.server.call('consumeRequests')
    requestLines.push(...requests.map(({ method, url }) => `${method} ${url}`))
    return requestLines.slice(requestLines.findIndex((line) => line.includes('_bulk_docs'))).join()
  }
  // The replication saves its checkpoint with a PUT request to "_local", after the refused request.
  await expect.poll(readRequestsSinceRefusal).toMatch(/_bulk_docs.*PUT [^ ]*_local/)
  await device.signOut()

  await device.signIn(session)
  await expect.poll(async () => (await materials.read(device)).annotations).toEqual([{ id: 1 }])
})

test('after a lost response and an outage, the document server has each bookmark once', async () => {
  const { backEnd, session, device } = await openSyncedDevice()

  await backEnd.server.call('intercept', { url: '_bulk_docs', times: 1, loseResponse: true })
  await materials.addBookmark(device, 'y')
  await expect.poll(async () => JSON.stringify(await backEnd.readDocuments(session))).toContain('"y"')
  await backEnd.server.call('intercept', { url: '/server/db', response: { status: 503 } })
  await materials.addBookmark(device, 'z')
  await backEnd.server.call('stopIntercepting')
  const [bookmarks] = await waitForSync(backEnd, session, [device])
  expect(bookmarks).toMatchObject({ bookmarks: [{ id: 'x' }, { id: 'y' }, { id: 'z' }] })
})

test('a new device has notes and bookmarks before the first replication, which removes those deleted in the meantime', async () => {
  const backEnd = await documents.startBackEnd()
  const session = await backEnd.server.call('signInSampleUser')
  const device = await backEnd.openDevice()
  await backEnd.server.call('intercept', { url: '/server/db', hold: true })
  await device.signIn(session, { startWithInitData: true })
  const book = 'the-tall-chair'
  const { annotations, bookmarks } = await materials.read(device, book)
  expect([annotations.length, bookmarks.length]).toEqual([400, 30])

  const bookmarksDocument = (await backEnd.readDocuments(session)).find(({ _id }) =>
    _id.startsWith('bookmarks-'),
  )
  if (!bookmarksDocument) throw new Error('There are no bookmarks')
  await backEnd.deleteDocument(session, bookmarksDocument)
  await backEnd.server.call('stopIntercepting')
  await waitForSync(backEnd, session, [device])
  expect(await materials.read(device, book)).toMatchObject({ annotations, bookmarks: [] })
})

test('a note that does not fit on the device is rejected, and can be saved when there is space again', async () => {
  const backEnd = await documents.startBackEnd()
  const device = await backEnd.openDevice()
  const { page } = device
  await page.evaluate(() => Object.assign(window, { isSamePage: true }))
  const devTools = await page.context().newCDPSession(page)
  const { origin } = new URL(page.url())
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 4_000_000 })
  await device.signIn(await backEnd.server.call('signIn', { id: 'ann' }))
  expect(await materials.saveNotes(device, [{ id: 1 }])).toMatchObject({ ok: true })
  const largeNote = { id: 2, note: 'x'.repeat(6_000_000) }
  await expect(materials.saveNotes(device, [largeNote])).rejects.toThrow()
  await devTools.send('Storage.overrideQuotaForOrigin', { origin })
  expect(await materials.saveNotes(device, [largeNote])).toMatchObject({ ok: true })
  expect((await materials.read(device)).annotations).toHaveLength(2)
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true)
})
