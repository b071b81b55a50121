import { expect, test } from 'vitest'
import type { CompilationDocument, StoredMaterial } from '@/data/documents/UserDocuments'
import { waitForSync } from './documents/waitForSync'
import { materials } from './documents/materials'
import { useDocumentsPage, type Device } from './documents/useDocumentsPage'

const documents = useDocumentsPage()

/** Two devices of one user, in step. */
async function openDevices({ clockAhead = 0 } = {}) {
  const room = await documents.startBackEnd()
  const [one, two] = await Promise.all([room.openDevice(), room.openDevice(clockAhead)])
  const session = await room.server.call('signIn', { id: 'ann' })
  await Promise.all([one.signIn(session), two.signIn(session)])
  const both = [one, two]
  return {
    one,
    two,
    inStep: () => waitForSync(room, session, both),
    setOffline: (isOffline: boolean) => Promise.all(both.map((device) => device.setOffline(isOffline))),
  }
}

const note = (id: number, text: string, modifiedAt: number) => ({ id, note: text, modifiedAt })
const byId = (list: StoredMaterial[]) => list.toSorted((a, b) => String(a.id).localeCompare(String(b.id)))

test('a bookmark reaches the open book of the other device by itself', async () => {
  const { one, two } = await openDevices()
  expect(await materials.addBookmark(one, 'x')).toMatchObject({ ok: true })
  await expect.poll(() => two.page.evaluate(() => window.documents.updateCount), { timeout: 10000 }).toBe(1)
  expect((await materials.read(two)).bookmarks).toEqual([{ id: 'x' }])
  for (const { page } of [one, two])
    expect(await page.locator('body[data-sync-user_rw=started]').count()).toBe(1)
})

test('what two devices write apart from each other comes together, and a removal holds', async () => {
  const { one, two, inStep, setOffline } = await openDevices()
  const [first, second, fourth] = [note(1, 'a', 1), note(2, 'b', 1), note(4, 'd', 1)] as const
  await materials.saveNotes(one, [first, second, fourth])
  await inStep()

  await setOffline(true)
  const changed = [note(1, 'A', 2), { ...second, isDeleted: true, modifiedAt: 2 }, fourth]
  await materials.saveNotes(one, changed)
  await materials.addBookmark(one, 'x')
  await materials.saveNotes(two, [first, second, note(4, 'D', 2), note(5, 'e', 2)])
  await materials.addBookmark(two, 'y')
  await setOffline(false)
  await inStep()
  const expected = [...changed.slice(0, 2), note(4, 'D', 2), note(5, 'e', 2)]
  for (const device of [one, two]) {
    const { annotations, bookmarks } = await materials.read(device)
    expect(byId(annotations)).toEqual(expected)
    expect(byId(bookmarks)).toEqual([{ id: 'x' }, { id: 'y' }])
  }

  await materials.removeBookmark(one, 'x')
  await inStep()
  expect((await materials.read(two)).bookmarks).toEqual([{ id: 'y' }])
  await materials.saveNotes(two, [...expected, note(6, 'f', 3)])
  await inStep()
  await materials.saveNotes(one, [...expected, note(7, 'g', 3)])
  await inStep()
  expect(byId((await materials.read(two)).annotations)).toEqual([
    ...expected,
    note(6, 'f', 3),
    note(7, 'g', 3),
  ])
})

test('excerpts of two devices stand in one compilation, and a removed one stays gone', async () => {
  const { one, two, inStep, setOffline } = await openDevices()
  const { data } = await one.request<CompilationDocument>('post', 'Compilations', 'persistCompilation', {
    compilation: { title: 'Sea' },
  })
  const compilationId = data?._id ?? ''
  await inStep()
  await setOffline(true)
  const append = (device: Device, wordsCount: number) =>
    device.request('post', 'Compilations', 'appendSelection', { compilationId, selection: { wordsCount } })
  await Promise.all([append(one, 3), append(two, 4)])
  await setOffline(false)
  await inStep()
  const read = (device: Device) =>
    device.request<CompilationDocument[]>('get', 'Compilations', 'getAllCompilations')
  const [compilation] = (await read(two)).data ?? []
  expect(compilation).toMatchObject({ selectionsCount: 2, wordsCount: 7 })

  await two.request('post', 'Compilations', 'removeCompilation', compilationId)
  expect(await inStep()).toEqual([])
  await setOffline(true)
  await materials.addBookmark(one, 'x')
  await setOffline(false)
  expect(await inStep()).toHaveLength(1)
  expect((await read(one)).data).toEqual([])
})

test('the later change stands, also against a device whose clock is ahead', async () => {
  const { one, two, inStep } = await openDevices({ clockAhead: 600000 })
  const now = await two.page.evaluate(() => Date.now())
  expect(now).toBeGreaterThan(Date.now() + 590000)
  await materials.saveNotes(two, [note(1, 'ahead', now)])
  await inStep()
  await two.setOffline(true)
  await materials.saveNotes(one, [note(1, 'later', now + 1)])
  await materials.saveNotes(two, [note(1, 'ahead', now), note(2, 'new', now + 5000)])
  await two.setOffline(false)
  await inStep()
  for (const device of [one, two])
    expect(byId((await materials.read(device)).annotations)).toEqual([
      note(1, 'later', now + 1),
      note(2, 'new', now + 5000),
    ])
})
