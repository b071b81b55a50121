/*
 * Contains the measurements that need a real browser database or the application's own modules.
 * Loading and merging are reported as ratios to a plain operation on the same data, which makes
 * the results less dependent on the speed of the machine. Saving is reported as a number of
 * requests instead, with deferred promises that control when the first request ends. The notes for
 * loading and merging come from the same generator.
 */
import PouchDB from 'pouchdb-browser'
import { getFastestTimes } from '../support/getFastestTime'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { AgentDatabase } from '@/data/agent/AgentDatabase'
import type { Pouch } from '@/data/agent/loadPouch'
import { ContentProvider } from '@/data/controllers/ContentProvider'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import type { UserNotesDocument } from '@/data/documents/UserDocuments'
import { createSavedSet } from '@/data/savedSet'

const suffix = '_bench'
const bookId = 'b1'

function createNotes(count: number): UserNotesDocument {
  // Ids and modification times follow from the index, so two calls with the same count give equal
  // notes. Note 7, for example, has modifiedAt 8 and category 1.
  const notes = Array.from({ length: count }, (_none, index) => ({
    id: `note-${index}`,
    type: 'Annotation',
    createdAt: 1,
    modifiedAt: 1 + index,
    blockId: `block-${index}`,
    start: `${index}.0`,
    end: `${index}.120`,
    category: index % 6,
    note: 'Ask Grandmother about this, and say it slowly.',
    isDeleted: false,
    noteHashtags: [],
  }))
  const content = { pubId: bookId, courseId: false as const }
  return { _id: `usernotes-${bookId}-userdefault`, type: 'usernotes', content, notes, tags: [] }
}

/** Returns the time to load the materials of a book, relative to plain database requests for the same documents. */
export async function measureMaterialsLoading(notes: number): Promise<number> {
  // The time in the name gives each run a database of its own, which is destroyed after the
  // measurement.
  const pouch: Pouch = new PouchDB(`bench-${Date.now()}`, { auto_compaction: true })
  const server = { open: () => pouch, maxAge: Infinity }
  const userRW = new AgentDatabase({
    customDbName: 'user_rw',
    open: () => pouch,
    suffix,
    addsSuffix: true,
    server,
  })
  await userRW.put(createNotes(notes))
  for (const id of [`tags-${bookId}`, `bookmarks-${bookId}`, 'notehashtags-bench'])
    await userRW.put({ _id: id, ...{ values: [], bookmarks: [], noteHashtags: [] } })
  const context = { userRW, query: userRW, owner: 'bench', destroyLocalDB: async () => undefined }
  // The ids are read back from the database, so the plain requests ask for exactly what is stored
  // there.
  const ids = (await pouch.allDocs()).rows.map(({ id }) => id)
  // A missing time becomes NaN and makes the ratio NaN, instead of a number that looks plausible.
  const [loadingTime = NaN, requestTime = NaN] = await getFastestTimes(
    () => ContentProvider.init({ publicationId: bookId }, context),
    () => Promise.all(ids.map((id) => pouch.get(id))),
  )
  await pouch.destroy()
  return loadingTime / requestTime
}

/** Returns the time to merge two versions of a document, relative to `JSON.stringify` for one of them. */
export async function measureDocumentMerging(count: number): Promise<number> {
  const localDocument = createNotes(count)
  // The round trip through JSON gives the second version its own objects, so the two versions
  // share no notes.
  const { notes, ...other }: UserNotesDocument = JSON.parse(JSON.stringify(localDocument))
  // Of every ten notes, one is missing in the other version, and one has been changed there.
  const changedNotes = notes.flatMap((note, index) => {
    if (index % 10 === 0) return []
    // The changed notes get a time later than any local one. With 5,000 notes, that is 10,000
    // against at most 5,000; 500 notes are changed, 500 are missing and 4,000 stay equal.
    return index % 10 === 1 ? [{ ...note, modifiedAt: count * 2, note: 'changed' }] : [note]
  })
  const [mergingTime = NaN, stringifyingTime = NaN] = await getFastestTimes(
    () => mergeDocuments<UserNotesDocument>(localDocument, { ...other, notes: changedNotes }),
    () => JSON.stringify(localDocument),
  )
  return mergingTime / stringifyingTime
}

/** Counts the requests for several saves of the same key, all of which start during the first request. */
export async function countSaveRequests(saves: number): Promise<number> {
  createStoreForTest({})
  let requests = 0
  const started = PromiseUtils.createDeferred()
  const finished = PromiseUtils.createDeferred()
  const savedSet = createSavedSet<number>({
    load: async () => 0,
    async save() {
      requests += 1
      started.resolve()
      await finished.promise
    },
    merge: (_stored, mine) => mine,
  })
  const first = savedSet.save('key', 0)
  // Waiting for this ensures that the first request is running before the other saves are called.
  // It can't end until `finished` is resolved, so with 100 saves, the other 99 all arrive during
  // it.
  await started.promise
  const others = Array.from({ length: saves - 1 }, (_none, index) => savedSet.save('key', index))
  finished.resolve()
  await Promise.all([first, ...others])
  return requests
}
