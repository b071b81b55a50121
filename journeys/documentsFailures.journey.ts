import { expect, test } from 'vitest'
import { waitForSync } from './documents/waitForSync'
import { materials } from './documents/materials'
import { useDocumentsPage, type Device } from './documents/useDocumentsPage'

const documents = useDocumentsPage()

/** The device of somebody whose one bookmark, "x", the server has too. */
async function openDeviceInStep() {
  const room = await documents.startBackEnd()
  const session = await room.server.call('signIn', { id: 'ann' })
  const device = await room.openDevice()
  await device.signIn(session)
  await materials.addBookmark(device, 'x')
  await waitForSync(room, session, [device])
  return { room, session, device }
}

const askForCompilations = (device: Device, forceOnline = false) =>
  device.request('get', 'Compilations', 'getAllCompilations', undefined, { forceOnline })

test('requests wait for the first credentials, and then need no server', async () => {
  const { server, openDevice } = await documents.startBackEnd()
  const device = await openDevice()
  let isAnswered = false
  const first = askForCompilations(device).finally(() => (isAnswered = true))
  const session = await server.call('signIn', { id: 'ann' })
  expect(isAnswered).toBe(false)
  await device.signIn(session)
  expect(await first).toEqual({ ok: true, status: 200, statusText: 'OK', data: [] })

  const restRequests = async () => {
    const requests = await server.call('consumeRequests')
    return requests.filter(({ url }) => url.includes('compilations/getAllCompilations'))
  }
  expect(await restRequests()).toEqual([])
  await askForCompilations(device, true)
  expect(await restRequests()).toHaveLength(1)
})

test('somebody starts without a network, and finds the new note on the other device later', async () => {
  const room = await documents.startBackEnd()
  const session = await room.server.call('signIn', { id: 'ann' })
  const [one, two] = await Promise.all([room.openDevice(), room.openDevice()])
  await Promise.all([one.signIn(session), two.signIn(session)])
  await materials.saveNotes(one, [{ id: 1 }])
  await waitForSync(room, session, [one, two])

  await one.page.reload()
  await one.page.waitForFunction(() => 'documents' in window)
  await one.setOffline(true)
  await one.signIn(session)
  const { annotations } = await materials.read(one)
  expect(annotations).toEqual([{ id: 1 }])
  expect(await materials.saveNotes(one, [...annotations, { id: 2 }])).toMatchObject({ ok: true })
  await one.setOffline(false)
  await waitForSync(room, session, [one, two])
  expect((await materials.read(two)).annotations).toHaveLength(2)
})

test('two tabs that start together undo nothing of each other, and end together', async () => {
  const room = await documents.startBackEnd()
  const session = await room.server.call('signIn', { id: 'ann' })
  const one = await room.openDevice()
  const other = await one.openTab()
  await Promise.all([one.signIn(session), other.signIn(session)])
  await Promise.all([
    materials.addBookmark(one, 'x'),
    materials.addBookmark(other, 'y'),
    materials.saveNotes(one, [{ id: 1 }]),
    materials.saveNotes(other, [{ id: 2 }]),
  ])
  for (const tab of [one, other]) {
    const { annotations, bookmarks } = await materials.read(tab)
    expect([annotations.length, bookmarks.length]).toEqual([2, 2])
  }

  const isLoadedAgain = other.page.waitForEvent('load')
  await one.signOut()
  await isLoadedAgain
})

test('unsent notes wait while another user has the device', async () => {
  const room = await documents.startBackEnd()
  const [ann, ben] = await Promise.all(['ann', 'ben'].map((id) => room.server.call('signIn', { id })))
  if (!ann || !ben) throw new Error('nobody signed in')
  const device = await room.openDevice()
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
  expect(JSON.stringify(await waitForSync(room, ann, [device]))).not.toContain('of ben')
  expect(JSON.stringify(await room.readDocuments(ben))).toContain('of ben')
})

test('what the document server has refused is still there after the log-out', async () => {
  const { room, session, device } = await openDeviceInStep()

  const id = `usernotes-b1-userdefault_${session.user.sync.user}`
  const refusal = [{ id, error: 'forbidden', name: 'forbidden', reason: 'too long' }]
  await room.server.call('intercept', {
    url: '_bulk_docs',
    times: 1,
    response: { status: 201, body: refusal },
  })
  await room.server.call('consumeRequests')
  await materials.saveNotes(device, [{ id: 1 }])
  const seen: string[] = []
  const readSeen = async () => {
    const requests = await room.server.call('consumeRequests')
    seen.push(...requests.map(({ method, url }) => `${method} ${url}`))
    return seen.slice(seen.findIndex((line) => line.includes('_bulk_docs'))).join()
  }
  await expect.poll(readSeen).toMatch(/_bulk_docs.*PUT [^ ]*_local/)
  await device.signOut()

  await device.signIn(session)
  await expect.poll(async () => (await materials.read(device)).annotations).toEqual([{ id: 1 }])
})

test('a document server that loses an answer and goes away has everything once in the end', async () => {
  const { room, session, device } = await openDeviceInStep()

  await room.server.call('intercept', { url: '_bulk_docs', times: 1, loseResponse: true })
  await materials.addBookmark(device, 'y')
  await expect.poll(async () => JSON.stringify(await room.readDocuments(session))).toContain('"y"')
  await room.server.call('intercept', { url: '/server/db', response: { status: 503 } })
  await materials.addBookmark(device, 'z')
  await room.server.call('stopIntercepting')
  const [bookmarks] = await waitForSync(room, session, [device])
  expect(bookmarks).toMatchObject({ bookmarks: [{ id: 'x' }, { id: 'y' }, { id: 'z' }] })
})

test('a new device begins with the documents of the server, and hears what was removed meanwhile', async () => {
  const room = await documents.startBackEnd()
  const session = await room.server.call('signInSampleUser')
  const device = await room.openDevice()
  await room.server.call('intercept', { url: '/server/db', hold: true })
  await device.signIn(session, { startWithInitData: true })
  const book = 'the-tall-chair'
  const { annotations, bookmarks } = await materials.read(device, book)
  expect([annotations.length, bookmarks.length]).toEqual([400, 30])

  const removed = (await room.readDocuments(session)).find(({ _id }) => _id.startsWith('bookmarks-'))
  if (!removed) throw new Error('no bookmarks')
  await room.deleteDocument(session, removed)
  await room.server.call('stopIntercepting')
  await waitForSync(room, session, [device])
  expect(await materials.read(device, book)).toMatchObject({ annotations, bookmarks: [] })
})

test('a full device refuses a note, and stores both when there is space again', async () => {
  const room = await documents.startBackEnd()
  const device = await room.openDevice()
  const { page } = device
  await page.evaluate(() => Object.assign(window, { isSamePage: true }))
  const browser = await page.context().newCDPSession(page)
  const { origin } = new URL(page.url())
  await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 4_000_000 })
  await device.signIn(await room.server.call('signIn', { id: 'ann' }))
  expect(await materials.saveNotes(device, [{ id: 1 }])).toMatchObject({ ok: true })
  const large = { id: 2, note: 'x'.repeat(6_000_000) }
  await expect(materials.saveNotes(device, [large])).rejects.toThrow()
  await browser.send('Storage.overrideQuotaForOrigin', { origin })
  expect(await materials.saveNotes(device, [large])).toMatchObject({ ok: true })
  expect((await materials.read(device)).annotations).toHaveLength(2)
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true)
})
