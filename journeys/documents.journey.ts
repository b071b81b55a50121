/*
 * Checks that notes, bookmarks and compilations changed in two browser profiles of one user end up
 * the same on both. Each test opens its own pair of devices, sends changes as requests to their
 * pages, often offline, and reads the result back from a page. Devices that went offline go online
 * again before `waitForSync`, and the reads come after it, because they show what the device
 * itself has.
 */
import { expect, test } from 'vitest'
import type { CompilationDocument, StoredMaterial } from '@/data/documents/UserDocuments'
import { waitForSync } from './documents/waitForSync'
import { materials } from './documents/materials'
import { useDocumentsPage, type Device } from './documents/useDocumentsPage'

const documents = useDocumentsPage()

/** Opens two devices on which the same user is signed in. The clock of the second one is `clockAhead` ms fast. */
async function openDevices({ clockAhead = 0 } = {}) {
  // A new back end per call keeps the documents of the fixed user `ann` in one test apart from
  // those in the next.
  const backEnd = await documents.startBackEnd()
  const [first, second] = await Promise.all([backEnd.openDevice(), backEnd.openDevice(clockAhead)])
  const session = await backEnd.server.call('signIn', { id: 'ann' })
  await Promise.all([first.signIn(session), second.signIn(session)])
  const devices = [first, second]
  return {
    first,
    second,
    // The inner call is the imported function, not this property, so it doesn't call itself. It
    // binds the session and both devices, so that a test can wait without arguments.
    waitForSync: () => waitForSync(backEnd, session, devices),
    setOffline: (isOffline: boolean) => Promise.all(devices.map((device) => device.setOffline(isOffline))),
  }
}

const createNote = (id: number, text: string, modifiedAt: number) => ({ id, note: text, modifiedAt })
/**
 * Ids may be numbers or strings, so they are compared as text. That would put 10 before 2, but the
 * ids used here have one character.
 */
const sortById = (list: StoredMaterial[]) => list.toSorted((a, b) => String(a.id).localeCompare(String(b.id)))

test('a new bookmark reaches the other device automatically', async () => {
  const { first, second } = await openDevices()
  expect(await materials.addBookmark(first, 'x')).toMatchObject({ ok: true })
  // No `waitForSync` here: the update has to arrive by itself within 10 s. The count has to be
  // exactly 1 when it is polled, so a second update in quick succession would fail the test.
  await expect
    .poll(() => second.page.evaluate(() => window.documents.updateCount), { timeout: 10000 })
    .toBe(1)
  expect((await materials.read(second)).bookmarks).toEqual([{ id: 'x' }])
  for (const { page } of [first, second])
    expect(await page.locator('body[data-sync-user_rw=started]').count()).toBe(1)
})

test('notes and bookmarks that two devices change offline are merged, and deleted ones stay deleted', async () => {
  const { first, second, waitForSync, setOffline } = await openDevices()
  const [firstNote, secondNote, fourthNote] = [
    createNote(1, 'a', 1),
    createNote(2, 'b', 1),
    createNote(4, 'd', 1),
  ] as const
  // Both devices need the same starting point, so the notes are synced before the devices go
  // offline.
  await materials.saveNotes(first, [firstNote, secondNote, fourthNote])
  await waitForSync()

  await setOffline(true)
  // The first device edits note 1 and marks note 2 as deleted, both with time 2, and leaves note 4
  // at time 1.
  const changed = [createNote(1, 'A', 2), { ...secondNote, isDeleted: true, modifiedAt: 2 }, fourthNote]
  await materials.saveNotes(first, changed)
  await materials.addBookmark(first, 'x')
  // The second device saves the old notes 1 and 2 again, with time 1, changes note 4 and adds note
  // 5. So neither list is right as a whole, and the merge has to choose note by note.
  await materials.saveNotes(second, [firstNote, secondNote, createNote(4, 'D', 2), createNote(5, 'e', 2)])
  await materials.addBookmark(second, 'y')
  await setOffline(false)
  await waitForSync()
  // Notes 1 and 2 come from the first device, 4 and 5 from the second. The deleted note stays in
  // the list with `isDeleted`. The order is that of `sortById`, because `toEqual` compares
  // positions.
  const expected = [...changed.slice(0, 2), createNote(4, 'D', 2), createNote(5, 'e', 2)]
  for (const device of [first, second]) {
    const { annotations, bookmarks } = await materials.read(device)
    expect(sortById(annotations)).toEqual(expected)
    expect(sortById(bookmarks)).toEqual([{ id: 'x' }, { id: 'y' }])
  }

  await materials.removeBookmark(first, 'x')
  await waitForSync()
  expect((await materials.read(second)).bookmarks).toEqual([{ id: 'y' }])
  await materials.saveNotes(second, [...expected, createNote(6, 'f', 3)])
  await waitForSync()
  // This list lacks note 6, which the second device has already synced. Note 6 must survive, so a
  // note that is missing from a saved list doesn't count as deleted; `isDeleted` marks that.
  await materials.saveNotes(first, [...expected, createNote(7, 'g', 3)])
  await waitForSync()
  expect(sortById((await materials.read(second)).annotations)).toEqual([
    ...expected,
    createNote(6, 'f', 3),
    createNote(7, 'g', 3),
  ])
})

test('a compilation gets the excerpts that two devices add offline, and a deleted compilation stays deleted', async () => {
  const { first, second, waitForSync, setOffline } = await openDevices()
  const { data } = await first.request<CompilationDocument>('post', 'Compilations', 'persistCompilation', {
    compilation: { title: 'Sea' },
  })
  const compilationId = data?._id ?? ''
  // The second device needs the compilation before it goes offline, as it adds an excerpt to it
  // there.
  await waitForSync()
  await setOffline(true)
  const addExcerpt = (device: Device, wordsCount: number) =>
    device.request('post', 'Compilations', 'appendSelection', { compilationId, selection: { wordsCount } })
  await Promise.all([addExcerpt(first, 3), addExcerpt(second, 4)])
  await setOffline(false)
  await waitForSync()
  const readCompilations = (device: Device) =>
    device.request<CompilationDocument[]>('get', 'Compilations', 'getAllCompilations')
  const [compilation] = (await readCompilations(second)).data ?? []
  // Both excerpts have to be counted: 2 selections with 3 + 4 = 7 words. If one device's revision
  // simply replaced the other, there would be 1 selection with 3 or 4 words.
  expect(compilation).toMatchObject({ selectionsCount: 2, wordsCount: 7 })

  await second.request('post', 'Compilations', 'removeCompilation', compilationId)
  // The server has no documents any more.
  expect(await waitForSync()).toEqual([])
  // The offline bookmark gives the first device something new to send. Afterwards the server must
  // have just that one document; a compilation that came back would make it two.
  await setOffline(true)
  await materials.addBookmark(first, 'x')
  await setOffline(false)
  expect(await waitForSync()).toHaveLength(1)
  expect((await readCompilations(first)).data).toEqual([])
})

test('the later change of a note wins, even if the clock of the other device is ahead', async () => {
  const { first, second, waitForSync } = await openDevices({ clockAhead: 600000 })
  const now = await second.page.evaluate(() => Date.now())
  // The clock is 600000 ms ahead. The 10000 ms of slack allow for the time that passes between the
  // two readings.
  expect(now).toBeGreaterThan(Date.now() + 590000)
  await materials.saveNotes(second, [createNote(1, 'ahead', now)])
  await waitForSync()
  await second.setOffline(true)
  // `now + 1` is later than the other change, although the clock of this device is about ten
  // minutes behind that value. So `modifiedAt` of the note has to decide, not the time at which a
  // device saves.
  await materials.saveNotes(first, [createNote(1, 'later', now + 1)])
  // This save happens after the one on the first device but repeats the older note 1. Only note 2
  // may get through from it.
  await materials.saveNotes(second, [createNote(1, 'ahead', now), createNote(2, 'new', now + 5000)])
  await second.setOffline(false)
  await waitForSync()
  for (const device of [first, second])
    expect(sortById((await materials.read(device)).annotations)).toEqual([
      createNote(1, 'later', now + 1),
      createNote(2, 'new', now + 5000),
    ])
})
