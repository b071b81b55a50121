import { expect, test, vi } from 'vitest'
import { Compilations } from '@/data/controllers/Compilations'
import {
  createDocumentContextForTest,
  type TestDocumentContext,
} from '@/data/controllers/createDocumentContextForTest'

const narrated = { audio: 'a.mp3', alignment: [{ w: 1 }] }

/** Two items, the second one with narration. */
async function create(place: TestDocumentContext) {
  const selections = [{ wordsCount: 120 }, { wordsCount: 80, ...narrated }]
  const compilation = await Compilations.persistCompilation(
    { compilation: { title: 'Sea' }, selections },
    place,
  )
  const [first = '', second = ''] = compilation.items
  return { compilation, compilationId: compilation._id, first, second }
}

test('a new compilation counts its items, and its copy has items of its own', async () => {
  const place = createDocumentContextForTest()
  const { compilation, compilationId, first } = await create(place)
  expect(compilation).toMatchObject({
    _id: expect.stringMatching(/^compilation-/),
    type: 'Compilation',
    language: 'common',
    wordsCount: 200,
    selectionsCount: 2,
    audio: true,
    slug: expect.stringMatching(/^.{7}$/),
  })
  const copy = await Compilations.copyCompilation({ compilationId }, place)
  expect(copy).toMatchObject({ title: 'Copy of Sea', default: false, coverFileName: null, wordsCount: 200 })
  expect(copy.slug).not.toBe(compilation.slug)
  expect(copy.items).not.toContain(first)
  expect(await Compilations.getCompilationById(compilationId, place)).toEqual(compilation)
  expect(await Compilations.getAllCompilations(undefined, place)).toHaveLength(2)
  const items = await Compilations.getSelectionsByIds(
    { selectionsIds: [...copy.items, 'compitem-none'] },
    place,
  )
  expect(items).toMatchObject([{ wordsCount: 120 }, { wordsCount: 80, compilationId: copy._id }])
})

test('items are appended, moved and removed', async () => {
  const place = createDocumentContextForTest()
  const { compilationId, first, second } = await create(place)
  const read = () => Compilations.getCompilationById(compilationId, place)
  const [section] = await Compilations.appendSelection(
    { compilationId, selection: { type: 'Section', title: 'One' }, position: 0 },
    place,
  )
  const sectionId = section?._id ?? ''
  expect(sectionId).toMatch(/^compitem-section-/)
  expect(await read()).toMatchObject({ items: [sectionId, first, second], selectionsCount: 3, audio: true })

  expect(await Compilations.moveSelectionUp({ compilationId, selectionId: sectionId }, place)).toBeUndefined()
  await Compilations.moveSelectionDown({ compilationId, selectionId: sectionId }, place)
  expect((await read()).items).toEqual([first, sectionId, second])

  await Compilations.removeSelection({ compilationId, selectionId: second }, place)
  expect(await read()).toMatchObject({ items: [first, sectionId], wordsCount: 120, audio: false })
  await Compilations.appendSelection({ compilationId, selection: [{}, narrated] as object[] }, place)
  expect(await read()).toMatchObject({ selectionsCount: 4, audio: true })
  expect(await Compilations.removeCompilation(compilationId, place)).toHaveLength(5)
  expect(await place.userRW.getAll()).toEqual([])
  expect(await Compilations.removeCompilation(compilationId, place)).toBeUndefined()
})

test('a section that is saved twice in a row holds the second title', async () => {
  const place = createDocumentContextForTest()
  const { compilationId } = await create(place)
  const section = await Compilations.persistSelection(
    { compilationId, selectionData: { type: 'Section', title: 'One' } },
    place,
  )
  for (const title of ['Two', 'Three'])
    await Compilations.persistSelection({ compilationId, selectionData: { ...section, title } }, place)
  expect(await place.userRW.get(section._id)).toMatchObject({ title: 'Three' })
})

test('a request that failed half-way writes the same documents when it is repeated', async () => {
  const place = createDocumentContextForTest()
  const { compilationId } = await create(place)
  const created = { compilation: { title: 'Sky' }, selections: [{ wordsCount: 5 }] }
  const appended = { compilationId, selection: { wordsCount: 5 } }
  const copied = { compilationId }
  const requests = [
    () => Compilations.persistCompilation(created, place),
    () => Compilations.appendSelection(appended, place),
    () => Compilations.copyCompilation(copied, place),
  ]
  const { put } = place.userRW
  for (const request of requests) {
    const write = vi.spyOn(place.userRW, 'put').mockImplementation((document) => {
      if (document._id.startsWith('compilation-')) throw new Error('full')
      return put.call(place.userRW, document)
    })
    await expect(request()).rejects.toThrow('full')
    write.mockRestore()
    await request()
  }
  const compilations = await Compilations.getAllCompilations(undefined, place)
  const items = await place.userRW.getAllByPrefix('compitem')
  expect(items.map(({ _id }) => _id)).toEqual(compilations.flatMap((each) => each.items).sort())
})

test('what came to the list after it was read stays when an edit of it is stored', async () => {
  const place = createDocumentContextForTest()
  const { compilation, compilationId, first, second } = await create(place)
  const [arrived] = await Compilations.appendSelection({ compilationId, selection: { wordsCount: 5 } }, place)
  const stored = await Compilations.persistCompilation(
    { compilation: { ...compilation, items: [second] }, knownItems: [first, second] },
    place,
  )
  expect(stored.items).toEqual([second, arrived?._id])
})

test('each change of a compilation is dated, and tells what it has taken out or put elsewhere', async () => {
  const place = createDocumentContextForTest()
  const { compilationId, first, second } = await create(place)
  const read = () => Compilations.getCompilationById(compilationId, place)
  const changes = [
    () => Compilations.changeCompilationCover({ compilationId, coverFileName: 'a.svg' }, place),
    () => Compilations.changeDefaultCompilation({ compilationId, isDefault: true }, place),
    () => Compilations.moveSelectionDown({ compilationId, selectionId: first }, place),
    () => Compilations.removeSelection({ compilationId, selectionId: first }, place),
  ]
  for (const change of changes) {
    const { modifiedAt = 0 } = await read()
    await change()
    expect((await read()).modifiedAt).toBeGreaterThan(modifiedAt)
  }
  const { orderedAt, fieldTimes } = await read()
  expect(orderedAt).toBeGreaterThan(0)
  expect(fieldTimes).toEqual({ coverFileName: expect.any(Number), default: expect.any(Number) })
  await Compilations.persistCompilation({ compilation: { _id: compilationId, items: [] } }, place)
  expect(await read()).toMatchObject({ items: [], removedItems: [first, second], orderedAt })
})
