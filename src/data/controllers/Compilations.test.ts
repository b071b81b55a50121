import { expect, test, vi } from 'vitest'
import { Compilations } from '@/data/controllers/Compilations'
import {
  createDocumentContextForTest,
  type TestDocumentContext,
} from '@/data/controllers/createDocumentContextForTest'

const narrated = { audio: 'a.mp3', alignment: [{ w: 1 }] }

/** Two items, the second one with narration. */
async function createCompilation(context: TestDocumentContext, fields = {}) {
  const selections = [{ wordsCount: 120 }, { wordsCount: 80, ...narrated }]
  const compilation = await Compilations.persistCompilation(
    { compilation: { title: 'Sea', ...fields }, selections },
    context,
  )
  const [first = '', second = ''] = compilation.items
  return { compilation, compilationId: compilation._id, first, second }
}

test('a new compilation counts its items and words, and a copy gets copies of the items', async () => {
  const context = createDocumentContextForTest()
  const { compilation, compilationId, first } = await createCompilation(context, { sharingId: 'shared' })
  expect(compilation).toMatchObject({
    _id: expect.stringMatching(/^compilation-/),
    type: 'Compilation',
    language: 'common',
    wordsCount: 200,
    selectionsCount: 2,
    audio: true,
    slug: expect.stringMatching(/^.{7}$/),
  })
  const copy = await Compilations.copyCompilation({ compilationId }, context)
  expect(copy).toMatchObject({ title: 'Copy of Sea', default: false, coverFileName: null, wordsCount: 200 })
  expect(copy.slug).not.toBe(compilation.slug)
  // With this id, sharing the copy would replace what the link of the original shows.
  expect(copy.sharingId).toBeUndefined()
  expect(copy.items).not.toContain(first)
  expect(await Compilations.getCompilationById(compilationId, context)).toEqual(compilation)
  expect(await Compilations.getAllCompilations(undefined, context)).toHaveLength(2)
  const items = await Compilations.getSelectionsByIds(
    { selectionsIds: [...copy.items, 'compitem-none'] },
    context,
  )
  expect(items).toMatchObject([{ wordsCount: 120 }, { wordsCount: 80, compilationId: copy._id }])
})

test('items can be appended, moved and removed, and the counts are updated', async () => {
  const context = createDocumentContextForTest()
  const { compilationId, first, second } = await createCompilation(context)
  const read = () => Compilations.getCompilationById(compilationId, context)
  const [section] = await Compilations.appendSelection(
    { compilationId, selection: { type: 'Section', title: 'One' }, position: 0 },
    context,
  )
  const sectionId = section?._id ?? ''
  expect(sectionId).toMatch(/^compitem-section-/)
  expect(await read()).toMatchObject({ items: [sectionId, first, second], selectionsCount: 3, audio: true })

  expect(
    await Compilations.moveSelectionUp({ compilationId, selectionId: sectionId }, context),
  ).toBeUndefined()
  await Compilations.moveSelectionDown({ compilationId, selectionId: sectionId }, context)
  expect((await read()).items).toEqual([first, sectionId, second])

  await Compilations.removeSelection({ compilationId, selectionId: second }, context)
  expect(await read()).toMatchObject({ items: [first, sectionId], wordsCount: 120, audio: false })
  await Compilations.appendSelection({ compilationId, selection: [{}, narrated] as object[] }, context)
  expect(await read()).toMatchObject({ selectionsCount: 4, audio: true })
  expect(await Compilations.removeCompilation(compilationId, context)).toHaveLength(5)
  expect(await context.userRW.getAll()).toEqual([])
  expect(await Compilations.removeCompilation(compilationId, context)).toBeUndefined()
})

test('a section title can be changed twice without loading the section in between', async () => {
  const context = createDocumentContextForTest()
  const { compilationId } = await createCompilation(context)
  const section = await Compilations.persistSelection(
    { compilationId, selectionData: { type: 'Section', title: 'One' } },
    context,
  )
  for (const title of ['Two', 'Three'])
    await Compilations.persistSelection({ compilationId, selectionData: { ...section, title } }, context)
  expect(await context.userRW.get(section._id)).toMatchObject({ title: 'Three' })
})

test('a request that fails after saving some documents creates no duplicates when it is repeated', async () => {
  const context = createDocumentContextForTest()
  const { compilationId } = await createCompilation(context)
  const created = { compilation: { title: 'Sky' }, selections: [{ wordsCount: 5 }] }
  const appended = { compilationId, selection: { wordsCount: 5 } }
  const copied = { compilationId }
  const requests = [
    () => Compilations.persistCompilation(created, context),
    () => Compilations.appendSelection(appended, context),
    () => Compilations.copyCompilation(copied, context),
  ]
  const { put } = context.userRW
  for (const request of requests) {
    const write = vi.spyOn(context.userRW, 'put').mockImplementation((document) => {
      if (document._id.startsWith('compilation-')) throw new Error('full')
      return put.call(context.userRW, document)
    })
    await expect(request()).rejects.toThrow('full')
    write.mockRestore()
    await request()
    // The response was lost.
    await request()
  }
  const compilations = await Compilations.getAllCompilations(undefined, context)
  const items = await context.userRW.getAllByPrefix('compitem')
  expect(items.map(({ _id }) => _id)).toEqual(compilations.flatMap((each) => each.items).sort())
})

test('an item that was added while the compilation was edited is kept when the edit is saved', async () => {
  const context = createDocumentContextForTest()
  const { compilation, compilationId, first, second } = await createCompilation(context)
  const [addedItem] = await Compilations.appendSelection(
    { compilationId, selection: { wordsCount: 5 } },
    context,
  )
  const stored = await Compilations.persistCompilation(
    { compilation: { ...compilation, items: [second] }, knownItems: [first, second] },
    context,
  )
  expect(stored.items).toEqual([second, addedItem?._id])
})

test('a compilation stores when it was changed, when its order was changed, and which items were removed', async () => {
  const context = createDocumentContextForTest()
  const { compilationId, first, second } = await createCompilation(context)
  const read = () => Compilations.getCompilationById(compilationId, context)
  const changes = [
    () => Compilations.changeCompilationCover({ compilationId, coverFileName: 'a.svg' }, context),
    () => Compilations.changeDefaultCompilation({ compilationId, isDefault: true }, context),
    () => Compilations.moveSelectionDown({ compilationId, selectionId: first }, context),
    () => Compilations.removeSelection({ compilationId, selectionId: first }, context),
  ]
  for (const change of changes) {
    const { modifiedAt = 0 } = await read()
    await change()
    expect((await read()).modifiedAt).toBeGreaterThan(modifiedAt)
  }
  const { orderedAt, fieldTimes } = await read()
  expect(orderedAt).toBeGreaterThan(0)
  expect(fieldTimes).toEqual({ coverFileName: expect.any(Number), default: expect.any(Number) })
  await Compilations.persistCompilation({ compilation: { _id: compilationId, items: [] } }, context)
  expect(await read()).toMatchObject({ items: [], removedItems: [first, second], orderedAt })
})
