/*
 * Saves materials through `Materials.update` and `NotesHashtagsController.set`, then checks them
 * through `ContentProvider.init` or in the stored documents. The tests share no state, because
 * each creates its own context. Together they check that lists are merged with what is stored,
 * that classes are kept apart from the book, and that database errors reach the caller.
 */
import { expect, test, vi } from 'vitest'
import { ContentProvider } from '@/data/controllers/ContentProvider'
import { Materials } from '@/data/controllers/Materials'
import { NotesHashtagsController } from '@/data/controllers/NotesHashtagsController'
import {
  createDocumentContextForTest,
  type TestDocumentContext,
} from '@/data/controllers/createDocumentContextForTest'

/**
 * Without `classId`, the materials belong to the book `b1` itself.
 */
const update = (context: TestDocumentContext, materials: object, classId?: string) =>
  Materials.update({ bookId: 'b1', classId, materials }, context)

test("the first annotation of a book creates the document for the book's annotations, which contains no categories", async () => {
  const context = createDocumentContextForTest()
  // With both lists in one request, `update` saves the annotations and ignores the categories, so
  // only one document is expected below.
  await update(context, { annotations: [{ id: 1 }], categories: [{ id: 2 }] })
  expect(await context.userRW.getAll()).toMatchObject([
    {
      _id: 'usernotes-b1-userdefault',
      type: 'usernotes',
      content: { pubId: 'b1', courseId: false },
      notes: [{ id: 1 }],
      tags: [],
    },
  ])
})

test('the annotation that was saved last replaces the older one, even if both have the same time', async () => {
  const context = createDocumentContextForTest()
  // The saves must run one after the other, so that `a` is the last one. Both times are 1, so the
  // time cannot decide which note stays.
  for (const note of ['b', 'a']) await update(context, { annotations: [{ id: 1, note, modifiedAt: 1 }] })
  const { materials } = await ContentProvider.init({ publicationId: 'b1' }, context)
  expect(materials.annotations).toEqual([{ id: 1, note: 'a', modifiedAt: 1 }])
})

test('saving an outdated list of annotations keeps the new and changed ones of another device', async () => {
  const context = createDocumentContextForTest()
  const changed = { id: 1, note: 'new', modifiedAt: 2 }
  await update(context, { annotations: [changed, { id: 2 }] })
  // This list has an older version of 1, lacks 2 and adds 3. Time 2 wins over time 1 for the first
  // entry, the second stays although it is missing here, and the third is added.
  await update(context, { annotations: [{ id: 1, note: 'old', modifiedAt: 1 }, { id: 3 }] })
  const { materials } = await ContentProvider.init({ publicationId: 'b1' }, context)
  expect(materials.annotations).toEqual([changed, { id: 2 }, { id: 3 }])
})

test('a study class has its own materials, and saving a list never removes stored entries', async () => {
  const context = createDocumentContextForTest()
  // Each pass saves a list with a single entry. The second list lacks entry 1, which must still be
  // there afterwards.
  for (const id of [1, 2]) {
    // The id contains the class and not the book, because `update` passes on `classId || bookId`.
    expect(await update(context, { categories: [{ id }] }, 'c1')).toMatchObject({ ok: true, id: 'tags-c1' })
    await NotesHashtagsController.set([{ id, name: `#${id}` }], context)
  }
  await update(context, { annotations: [{ id: 3 }] }, 'c1')
  const classContent = await ContentProvider.init({ publicationId: 'b1', classId: 'c1' }, context)
  const noteHashtags = [
    { id: 1, name: '#1' },
    { id: 2, name: '#2' },
  ]
  // `paraSize`, `essayTask` and `test` are expected only here, as the request names a class.
  expect(classContent).toEqual({
    content: [],
    details: {},
    materials: {
      annotations: [{ id: 3 }],
      categories: [{ id: 1 }, { id: 2 }],
      bookmarks: [],
      noteHashtags,
      comments: [],
      paraSize: '',
      essayTask: [],
      test: [],
    },
    audio: {},
  })
  // The same book without the class: annotations and categories are empty, but the hashtags are
  // found again because they belong to the user.
  const { materials } = await ContentProvider.init({ publicationId: 'b1' }, context)
  expect(materials).toEqual({ annotations: [], categories: [], bookmarks: [], noteHashtags, comments: [] })
})

test('opening a book on two devices creates the same documents with the same revisions', async () => {
  const contexts = [createDocumentContextForTest(), createDocumentContextForTest()]
  const [ownDocuments, otherDocuments] = await Promise.all(
    contexts.map(async (context) => {
      // Nothing has been saved before, so opening the book is what creates the documents.
      await ContentProvider.init({ publicationId: 'b1' }, context)
      return context.userRW.getAll()
    }),
  )
  expect(ownDocuments).toHaveLength(2)
  // Compares whole documents, including their revisions. A creation time or random value in a new
  // document could make the two devices differ.
  expect(ownDocuments).toEqual(otherDocuments)
})

test('a request is rejected if its materials cannot be read or written', async () => {
  const context = createDocumentContextForTest()
  vi.spyOn(context.userRW, 'put').mockRejectedValue(new Error('full'))
  await expect(update(context, { annotations: [{ id: 1 }] })).rejects.toThrow('full')
  // Even an empty list is written, since `set` also renews `modifiedAt`. That is why the failing
  // `put` matters here.
  await expect(NotesHashtagsController.set([], context)).rejects.toThrow('full')
  // `put` still fails with `full`, so the message `broken` shows that the failed read is what ends
  // the request.
  vi.spyOn(context.userRW, 'get').mockRejectedValue(new Error('broken'))
  await expect(ContentProvider.init({ publicationId: 'b1' }, context)).rejects.toThrow('broken')
})
