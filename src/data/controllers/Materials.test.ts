import { expect, test, vi } from 'vitest'
import { ContentProvider } from '@/data/controllers/ContentProvider'
import { Materials } from '@/data/controllers/Materials'
import { NotesHashtagsController } from '@/data/controllers/NotesHashtagsController'
import {
  createDocumentContextForTest,
  type TestDocumentContext,
} from '@/data/controllers/createDocumentContextForTest'

const update = (place: TestDocumentContext, materials: object, classId?: string) =>
  Materials.update({ bookId: 'b1', classId, materials }, place)

test('the first notes of a book make its document, and leave the categories alone', async () => {
  const place = createDocumentContextForTest()
  await update(place, { annotations: [{ id: 1 }], categories: [{ id: 2 }] })
  expect(await place.userRW.getAll()).toMatchObject([
    {
      _id: 'usernotes-b1-userdefault',
      type: 'usernotes',
      content: { pubId: 'b1', courseId: false },
      notes: [{ id: 1 }],
      tags: [],
    },
  ])
})

test('the note that was written last stands, also when it carries no later time', async () => {
  const place = createDocumentContextForTest()
  for (const note of ['b', 'a']) await update(place, { annotations: [{ id: 1, note, modifiedAt: 1 }] })
  const { materials } = await ContentProvider.init({ publicationId: 'b1' }, place)
  expect(materials.annotations).toEqual([{ id: 1, note: 'a', modifiedAt: 1 }])
})

test('an old list undoes neither the notes nor the changes of another device', async () => {
  const place = createDocumentContextForTest()
  const changed = { id: 1, note: 'new', modifiedAt: 2 }
  await update(place, { annotations: [changed, { id: 2 }] })
  await update(place, { annotations: [{ id: 1, note: 'old', modifiedAt: 1 }, { id: 3 }] })
  const { materials } = await ContentProvider.init({ publicationId: 'b1' }, place)
  expect(materials.annotations).toEqual([changed, { id: 2 }, { id: 3 }])
})

test('a class has categories and notes of its own, and nothing leaves a list because another one lacks it', async () => {
  const place = createDocumentContextForTest()
  for (const id of [1, 2]) {
    expect(await update(place, { categories: [{ id }] }, 'c1')).toMatchObject({ ok: true, id: 'tags-c1' })
    await NotesHashtagsController.set([{ id, name: `#${id}` }], place)
  }
  await update(place, { annotations: [{ id: 3 }] }, 'c1')
  const ofClass = await ContentProvider.init({ publicationId: 'b1', classId: 'c1' }, place)
  const noteHashtags = [
    { id: 1, name: '#1' },
    { id: 2, name: '#2' },
  ]
  expect(ofClass).toEqual({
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
  const { materials } = await ContentProvider.init({ publicationId: 'b1' }, place)
  expect(materials).toEqual({ annotations: [], categories: [], bookmarks: [], noteHashtags, comments: [] })
})

test('what an opened book creates on two devices is the same revision', async () => {
  const places = [createDocumentContextForTest(), createDocumentContextForTest()]
  const [one, two] = await Promise.all(
    places.map(async (place) => {
      await ContentProvider.init({ publicationId: 'b1' }, place)
      return place.userRW.getAll()
    }),
  )
  expect(one).toHaveLength(2)
  expect(one).toEqual(two)
})

test('materials that cannot be read or written fail the action', async () => {
  const place = createDocumentContextForTest()
  vi.spyOn(place.userRW, 'put').mockRejectedValue(new Error('full'))
  await expect(update(place, { annotations: [{ id: 1 }] })).rejects.toThrow('full')
  await expect(NotesHashtagsController.set([], place)).rejects.toThrow('full')
  vi.spyOn(place.userRW, 'get').mockRejectedValue(new Error('broken'))
  await expect(ContentProvider.init({ publicationId: 'b1' }, place)).rejects.toThrow('broken')
})
