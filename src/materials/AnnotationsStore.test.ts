import { afterEach, describe, expect, test, vi } from 'vitest'
import { Materials } from '@/data/controllers/Materials'
import { UserNotesController } from '@/data/controllers/UserNotesController'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { AnnotationCategory, createCategoryBuilder } from '@/materials/records/AnnotationCategory'
import { createMaterialsForTest, type TestMaterials } from '@/materials/createMaterialsForTest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

const range = (text: string) => deserialize(text) as InTextRangeLocator

const note = (id: string, start: string, fields: object = {}): StoredMaterial => ({
  id,
  type: 'Annotation',
  blockId: 'a',
  start,
  end: start.replace(/\d+$/, (offset) => `${Number(offset) + 4}`),
  category: 1,
  note: '',
  modifiedAt: 1,
  ...fields,
})

/** Another device of the same user, whose documents have arrived. */
const writeElsewhere = ({ bookId, documentContext }: TestMaterials, materials: object) =>
  Materials.update({ bookId, materials }, documentContext)

const readStored = ({ bookId, documentContext }: TestMaterials) =>
  UserNotesController.get(documentContext.userRW, bookId)

const shownIn = ({ store, bookId }: TestMaterials, blockId: string) =>
  store.getters['AnnotationsStore/getPublicationAnnotation'](bookId)[blockId]?.map(({ id }) => id)

const add = ({ store }: TestMaterials, locator: string, categoryId = 1) =>
  store.dispatch('AnnotationsStore/processAddAnnotation', { locator: range(locator), categoryId })

afterEach(() => {
  vi.restoreAllMocks()
})

describe('nothing is lost', () => {
  test('by a load that fails: marks can be made, and what is stored comes back with them', async () => {
    const materials = createMaterialsForTest()
    const { store, bookId } = materials
    await writeElsewhere(materials, { annotations: [note('old', '1.0')] })
    const { respond } = materials
    materials.respond = async () => ({ ok: false, status: 200, statusText: 'OK', data: null })
    await materials.load()
    expect(store.getters['CategoriesStore/getCategories'].map(({ id }) => id)).toEqual([1, 2, 3, 4])
    await add(materials, '1.5.9')
    expect(shownIn(materials, 'a')).toHaveLength(1)

    materials.respond = respond
    OnlineStatusMonitor.setOnline()
    await expect.poll(() => shownIn(materials, 'a')).toHaveLength(2)
    await expect.poll(async () => (await readStored(materials)).length).toBe(2)
    expect(store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)[0]?.id).toBe('old')
  })

  test('by a device that does not know a category, nor the form of a record', async () => {
    const materials = createMaterialsForTest()
    const { store, bookId } = materials
    const stranger = note('s', '1.0', { category: 100, mood: 'new' })
    const others = [
      { id: 'x', type: 'Sketch', lines: [1] },
      note('damaged', 'para'),
      { id: 'bare', type: 'Annotation' },
    ]
    await writeElsewhere(materials, { annotations: [stranger, ...others] })
    await materials.load()
    const [shown] = store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)
    expect(shown).toMatchObject({ id: 's', category: 1 })

    await add(materials, '1.20.30')
    expect(await readStored(materials)).toEqual(expect.arrayContaining([stranger, ...others]))
    await writeElsewhere(materials, { categories: [{ id: 100, name: 'Law', color: '#112233' }] })
    await materials.load()
    expect(store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)[0]?.category).toBe(100)
  })

  test('when what another device wrote arrives while a mark is being made', async () => {
    const materials = createMaterialsForTest()
    await materials.load()
    await writeElsewhere(materials, { annotations: [note('other', '1.0')] })
    const { respond } = materials
    let adding: Promise<void> | undefined
    materials.respond = async (...request) => {
      const result = await respond(...request)
      if (request[1] === 'ContentProvider') {
        materials.respond = respond
        adding = add(materials, '1.5.9')
      }
      return result
    }
    await materials.load()
    expect(shownIn(materials, 'a')).toHaveLength(2)
    await adding
  })
})

test('a deleted annotation is shown nowhere, and sent with a mark and a new time', async () => {
  const materials = createMaterialsForTest()
  const { store } = materials
  await writeElsewhere(materials, { annotations: ['1.5', '1.10', '1.0'].map((at) => note(at, at)) })
  await materials.load()
  const [, annotation] = store.getters['AnnotationsStore/getAnnsByBlockId'](range('1.0.1'), materials.bookId)
  await store.dispatch('AnnotationsStore/deleteAnnotation', { annotation: annotation! })
  expect(shownIn(materials, 'a')).toEqual(['1.0', '1.10'])
  await expect
    .poll(() => readStored(materials))
    .toEqual([
      note('1.0', '1.0'),
      expect.objectContaining({
        id: '1.5',
        isDeleted: true,
        modifiedAt: expect.toSatisfy((time) => time > 1),
      }),
      note('1.10', '1.10'),
    ])
})

test('another device changes only the block that differs, and leaves the note that is being written', async () => {
  const materials = createMaterialsForTest()
  const { store } = materials
  await writeElsewhere(materials, { annotations: [note('x', '1.0'), note('y', '2.0', { blockId: 'b' })] })
  await materials.load()
  const editing = { ...store.getters['AnnotationsStore/getEditingAnnotationData'], note: 'half a sen' }
  await store.dispatch('AnnotationsStore/changeEditingAnnotationData', editing)
  const touched: unknown[] = []
  store.subscribe(({ type, payload }) => type === 'AnnotationsStore/setAnnotations' && touched.push(payload))
  await writeElsewhere(materials, { annotations: [note('z', '2.9', { blockId: 'b' })] })
  await materials.load()
  expect(touched).toEqual([expect.objectContaining({ blockId: 'b' })])
  expect(store.getters['AnnotationsStore/getEditingAnnotationData'].note).toBe('half a sen')
})

test('marks stay on their words when the book is published with other numbers', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  await add(materials, '1.3.9')
  await store.dispatch('BookmarkStore/addBookmarkByLocator', { locator: range('1.0.2') })
  materials.publishBook(['new', 'a', 'b', 'c'])
  await store.dispatch('MaterialsStore/clearMaterials')
  await materials.load()
  const [annotation] = store.getters['AnnotationsStore/getAnnsByBlockId'](range('2.0.1'), bookId)
  expect([annotation?.start, annotation?.end].join()).toBe('InTextLocator[2.3],InTextLocator[2.9]')
  expect(store.getters['BookmarkStore/getBookBookmarks']({ bookId })[0]?.locator.serialize()).toBe('2.0.2')
  expect(store.getters['AnnotationsStore/annotationsIdsByLocator']('2.3.5', bookId)).toEqual([annotation?.id])
})

test('exactly the selected words name one annotation, or none when there are two', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  const find = () =>
    store.getters['AnnotationsStore/getAnnotationFullSelectedByLocator'](range('1.3.9'), bookId)
  await add(materials, '1.3.10')
  expect(find()).toBeNull()
  await add(materials, '1.3.9')
  expect(find()?.end.logicalCharOffset).toBe(9)
  await add(materials, '1.3.9')
  expect(find()).toBeNull()
})

describe('categories', () => {
  const build = (id: number, name: string) =>
    createCategoryBuilder().setId(id).setName(name).setColor('#102030').build()

  test('those used last come first, and the presets behind the other own ones', async () => {
    const materials = createMaterialsForTest()
    const { store } = materials
    const annotations = [
      note('x', '1.0', { category: 100 }),
      note('y', '1.9', { category: 3, modifiedAt: 2 }),
    ]
    await writeElsewhere(materials, { annotations })
    await writeElsewhere(materials, { categories: [{ id: 100, name: 'Important', color: '#112233' }] })
    await materials.load()
    const categories = store.getters['CategoriesStore/getCategories']
    expect(categories.map(({ id }) => id)).toEqual([3, 100, 1, 2, 4])
    expect(categories[1]).toMatchObject({ label: 'Important', isDefault: false })
  })

  test('two devices that add one each keep both, with the notes of each', async () => {
    const materials = createMaterialsForTest()
    const { store, bookId } = materials
    await materials.load()
    const id = store.getters['CategoriesStore/getNewCategoryId']
    expect(id).toBeGreaterThanOrEqual(10_000)
    await store.dispatch('CategoriesStore/addCategory', { category: build(id, 'Law') })
    await add(materials, '1.3.9', id)
    await writeElsewhere(materials, { categories: [{ id: 77_777, name: 'Sea', color: '#405060' }] })
    await writeElsewhere(materials, { annotations: [note('sea', '1.5', { category: 77_777 })] })
    await materials.load()
    const own = store.getters['CategoriesStore/getCustomCategories']()
    expect(own.map(({ name }) => name).sort()).toEqual(['Law', 'Sea'])
    const annotations = store.getters['AnnotationsStore/getAnnsByBlockId'](range('1.0.1'), bookId)
    expect(annotations.map(({ category }) => category)).toEqual([id, 77_777])
  })

  test('a deleted one takes its annotations along, and no other device brings them back', async () => {
    const materials = createMaterialsForTest()
    const { store } = materials
    await materials.load()
    await store.dispatch('CategoriesStore/addCategory', { category: build(20_000, 'Law') })
    await add(materials, '1.3.9', 20_000)
    await add(materials, '1.3.9')
    await store.dispatch('CategoriesStore/deleteCategory', { categoryId: 20_000 })
    await writeElsewhere(materials, { categories: [{ id: 20_000, name: 'Law', color: '#102030' }] })
    await materials.load()
    expect(store.getters['CategoriesStore/getCustomCategories']()).toEqual([])
    expect(shownIn(materials, 'a')).toHaveLength(1)
  })

  test('a lookup tab has one category, which is offered nowhere else', async () => {
    const materials = createMaterialsForTest()
    const { store } = materials
    await materials.load()
    const create = () => store.dispatch('CategoriesStore/createDictionaryCategory', { tabId: 'wikiId' })
    expect([await create(), await create()]).toEqual([9003, 9003])
    expect(store.getters['CategoriesStore/getCategories']).toHaveLength(5)
    expect(store.getters['CategoriesStore/getShownCategories']).toHaveLength(4)
  })

  test('an own one may be called like that of a lookup tab, and keeps its colours', async () => {
    const materials = createMaterialsForTest()
    const { store } = materials
    await materials.load()
    await store.dispatch('CategoriesStore/addCategory', {
      category: new AnnotationCategory({ ...build(20_000, 'Translation'), nightColor: '#405060' }),
    })
    await materials.load()
    const [own] = store.getters['CategoriesStore/getCustomCategories']()
    expect(own).toMatchObject({ id: 20_000, name: 'Translation', nightColor: '#405060' })
    expect(await store.dispatch('CategoriesStore/createDictionaryCategory', { tabId: 'translatorId' })).toBe(
      9004,
    )
  })
})

test('a bookmark counts once it is stored', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  const list = () =>
    store.getters['BookmarkStore/getBookBookmarks']({ bookId }).map(({ locator }) => locator.serialize())
  const addAt = (locator: string) =>
    store.dispatch('BookmarkStore/addBookmarkByLocator', { locator: range(locator) })
  await addAt('1.40.44')
  await addAt('1.12.14')
  expect(list()).toEqual(['1.12.14', '1.40.44'])
  const [bookmark] = store.getters['BookmarkStore/getBookBookmarks']({ bookId })
  const { respond } = materials
  materials.respond = async () => ({ ok: false, status: 200, statusText: 'OK', data: null })
  expect((await addAt('1.50.51')).ok).toBe(false)
  await store.dispatch('BookmarkStore/deleteBookmark', { bookmark: bookmark! })
  expect(list()).toHaveLength(2)
  materials.respond = respond
  await store.dispatch('BookmarkStore/deleteBookmark', { bookmark: bookmark! })
  await materials.load()
  expect(list()).toEqual(['1.40.44'])
})

test('a hashtag that is known keeps its id, and a new one joins the list', async () => {
  const materials = createMaterialsForTest()
  const { store } = materials
  await materials.load()
  const addTags = (...names: string[]) =>
    store.dispatch('NoteHashtagsStore/addNoteHashtagsForUser', {
      noteHashtags: names.map((name) => ({ name })),
    })
  await addTags('sea')
  const [sea] = store.getters['NoteHashtagsStore/getAllNoteHashtags']
  await addTags('law', 'sea')
  const all = store.getters['NoteHashtagsStore/getAllNoteHashtags']
  expect(all.map(({ name }) => name)).toEqual(['sea', 'law'])
  expect(all[0]).toMatchObject({ id: sea?.id, createdAt: sea?.createdAt })
  expect(store.getters['NoteHashtagsStore/getUpdatedHashtags'].map(({ id }) => id)).toEqual([
    all[1]?.id,
    sea?.id,
  ])
})
