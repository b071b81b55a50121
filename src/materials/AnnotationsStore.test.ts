import { afterEach, describe, expect, test, vi } from 'vitest'
import type { Router } from 'vue-router'
import { runStoreHooks } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { CategoriesController } from '@/data/controllers/CategoriesController'
import { Materials } from '@/data/controllers/Materials'
import { NotesHashtagsController } from '@/data/controllers/NotesHashtagsController'
import { UserNotesController } from '@/data/controllers/UserNotesController'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import type { StoredMaterial, UserNotesDocument } from '@/data/documents/UserDocuments'
import { MaterialsRequest } from '@/data/MaterialsRequest'
import { AnnotationCategory, createCategoryBuilder } from '@/materials/records/AnnotationCategory'
import { createMaterialsForTest, type TestMaterials } from '@/materials/createMaterialsForTest'
import { MaterialsStore } from '@/materials/MaterialsStore'
import { saveNote } from '@/materials/notes/saveNote'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { addBookmark } from '@/reader/selection/menu/addBookmark'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

const parseRange = (text: string) => deserialize(text) as InTextRangeLocator

const respondWithFailure = async () => ({ ok: false, status: 200, statusText: 'OK', data: null })

/** Creates a stored annotation of 4 characters. */
const createRecord = (id: string, start: string, fields: object = {}): StoredMaterial => ({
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

/** Changes the documents on this device, as if a change from another device of the user had arrived. */
const saveOnOtherDevice = ({ bookId, documentContext }: TestMaterials, materials: object) =>
  Materials.update({ bookId, materials }, documentContext)

const readStoredRecords = ({ bookId, documentContext }: TestMaterials) =>
  UserNotesController.get(documentContext.userRW, bookId)

const listShownIds = ({ store, bookId }: TestMaterials, blockId: string) =>
  store.getters['AnnotationsStore/getPublicationAnnotation'](bookId)[blockId]?.map(({ id }) => id)

const addAnnotation = ({ store }: TestMaterials, locator: string, categoryId = 1) =>
  store.dispatch('AnnotationsStore/processAddAnnotation', { locator: parseRange(locator), categoryId })

afterEach(() => {
  vi.restoreAllMocks()
})

test('annotations that are created after a failed load are merged with the stored ones', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await saveOnOtherDevice(materials, { annotations: [createRecord('old', '1.0')] })
  const { respond } = materials
  materials.respond = respondWithFailure
  await materials.load()
  expect(store.getters['CategoriesStore/getCategories'].map(({ id }) => id)).toEqual([1, 2, 3, 4])
  await addAnnotation(materials, '1.5.9')
  expect(listShownIds(materials, 'a')).toHaveLength(1)

  materials.respond = respond
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => listShownIds(materials, 'a')).toHaveLength(2)
  await expect.poll(async () => (await readStoredRecords(materials)).length).toBe(2)
  expect(store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)[0]?.id).toBe('old')
})

test('adding an annotation does not change stored records with unknown types, unknown fields or damaged positions', async () => {
  const materials = createMaterialsForTest()
  const records = [
    createRecord('new-field', '1.50', { mood: 'new' }),
    { id: 'unknown-type', type: 'Sketch', lines: [1] },
    createRecord('damaged', 'para'),
    { id: 'incomplete', type: 'Annotation' },
  ]
  await saveOnOtherDevice(materials, { annotations: records })
  await materials.load()
  await addAnnotation(materials, '1.20.30')
  expect(await readStoredRecords(materials)).toEqual(expect.arrayContaining(records))
  expect(listShownIds(materials, 'a')).toEqual([expect.any(String), 'new-field'])
})

test('an annotation is shown in the default category until its own category arrives, even if it is edited before', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  const record = createRecord('s', '1.0', { category: 100 })
  const getAnnotation = () => store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)[0]!
  await saveOnOtherDevice(materials, { annotations: [record] })
  await materials.load()
  expect(getAnnotation().category).toBe(1)

  await addAnnotation(materials, '1.20.30')
  expect(await readStoredRecords(materials)).toContainEqual(record)
  const annotation = getAnnotation()
  const data = { ...store.getters['AnnotationsStore/getEditingAnnotationData'], categoryId: 1 }
  await saveNote(store, { annotation, data, note: '<p>a</p>', hashtags: [] })
  await saveOnOtherDevice(materials, { categories: [{ id: 100, name: 'Law', color: '#112233' }] })
  await materials.load()
  expect(getAnnotation()).toMatchObject({ note: '<p>a</p>', category: 100 })
})

test('if two devices change the text and the category of a note, both changes are kept', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await saveOnOtherDevice(materials, { annotations: [createRecord('a', '1.0')] })
  await materials.load()
  const [annotation] = store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)
  await store.dispatch('AnnotationsStore/processChangeAnnotation', { annotation, note: '<p>a</p>' })
  await expect.poll(() => readStoredRecords(materials)).toMatchObject([{ note: '<p>a</p>' }])
  const later = Date.now() + 1000
  const change = { category: 3, modifiedAt: later, fieldTimes: { category: later } }
  await saveOnOtherDevice(materials, { annotations: [createRecord('a', '1.0', change)] })
  expect(await readStoredRecords(materials)).toMatchObject([{ note: '<p>a</p>', category: 3 }])
})

test('the text of a note is saved even if the note has disappeared from the stored list while the user was writing', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId, documentContext } = materials
  await saveOnOtherDevice(materials, { annotations: [createRecord('a', '1.0')] })
  await materials.load()
  const [annotation = null] = store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)
  const documentId = documentIds.usernotes(`${bookId}-userdefault`)
  await changeDocument<UserNotesDocument>(documentContext.userRW, documentId, () => ({ notes: [] }))
  await materials.load()
  const data = store.getters['AnnotationsStore/getEditingAnnotationData']
  await saveNote(store, { annotation, data, note: '<p>a</p>', hashtags: [] })
  expect(listShownIds(materials, 'a')).toEqual(['a'])
  await expect.poll(() => readStoredRecords(materials)).toMatchObject([{ id: 'a', note: '<p>a</p>' }])
})

test('annotations and bookmarks that are created while the materials are loading again are not lost', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  await saveOnOtherDevice(materials, { annotations: [createRecord('other', '1.0')] })
  const { respond } = materials
  let adding: Promise<void> | undefined
  materials.respond = async (...request) => {
    const result = await respond(...request)
    if (request[1] === 'ContentProvider') {
      materials.respond = respond
      adding = addAnnotation(materials, '1.5.9')
      await store.dispatch('BookmarkStore/addBookmarkByLocator', { locator: parseRange('1.0.2') })
    }
    return result
  }
  await materials.load()
  expect(listShownIds(materials, 'a')).toHaveLength(2)
  expect(store.getters['BookmarkStore/getBookBookmarks']({ bookId })).toHaveLength(1)
  await adding
})

test('notes that arrive from another device while the book is opening are shown', async () => {
  const materials = createMaterialsForTest()
  const { store, respond } = materials
  materials.respond = async (...request) => {
    const response = await respond(...request)
    if (request[1] !== 'ContentProvider') return response
    materials.respond = respond
    await saveOnOtherDevice(materials, { annotations: [createRecord('late', '1.0')] })
    await runStoreHooks(store, 'onDocuments', { documents: [], areOthersOutdated: true, isInitial: false })
    return response
  }
  await materials.load()
  expect(listShownIds(materials, 'a')).toEqual(['late'])
})

test('materials that arrive after the sign-out are not kept in the store, where the next user could see them', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  await addAnnotation(materials, '1.5.9')
  await store.dispatch('BookmarkStore/addBookmarkByLocator', { locator: parseRange('1.0.2') })
  await store.dispatch('NoteHashtagsStore/addNoteHashtagsForUser', { noteHashtags: [{ name: 'sea' }] })
  const { respond } = materials
  materials.respond = async (...request) => {
    const response = await respond(...request)
    await MaterialsStore.onSignOut(store)
    return response
  }
  await materials.load()
  expect(listShownIds(materials, 'a')).toBeUndefined()
  expect(store.getters['BookmarkStore/getBookBookmarks']({ bookId })).toEqual([])
  expect(store.getters['NoteHashtagsStore/getAllNoteHashtags']).toEqual([])
})

test('annotations stay visible if loading them again fails', async () => {
  const materials = createMaterialsForTest()
  await saveOnOtherDevice(materials, { annotations: [createRecord('a', '1.0')] })
  await materials.load()
  materials.respond = respondWithFailure
  await materials.load()
  expect(listShownIds(materials, 'a')).toEqual(['a'])
})

test('a failed load is not repeated after the user has opened another book', async () => {
  const materials = createMaterialsForTest()
  const { store } = materials
  const { respond } = materials
  const firstResponse = PromiseUtils.createDeferred<never>()
  const request = vi.fn(() => firstResponse.promise)
  materials.respond = request
  const loading = materials.load()
  await expect.poll(() => request.mock.calls.length).toBeGreaterThan(0)

  materials.respond = respond
  const otherBook = MaterialsRequest.createBuilder().setAppMode('reader').setBookId('other').build()
  await store.dispatch('MaterialsStore/clearMaterials')
  const opening = store.dispatch('MaterialsStore/initMaterials', { appMode: 'reader', reqParams: otherBook })
  firstResponse.reject(new Error('offline'))
  await loading
  await opening
  const loadedBooks: unknown[] = []
  store.subscribe(({ type, payload }) => type === 'MaterialsStore/setTiledBook' && loadedBooks.push(payload))
  await store.dispatch('MaterialsStore/loadLostMaterials')
  expect(loadedBooks).toEqual([])
})

test('a deleted annotation is no longer shown, but stays in the stored list, marked as deleted', async () => {
  const materials = createMaterialsForTest()
  const { store } = materials
  await saveOnOtherDevice(materials, {
    annotations: ['1.5', '1.10', '1.0'].map((at) => createRecord(at, at)),
  })
  await materials.load()
  const [, annotation] = store.getters['AnnotationsStore/getAnnsByBlockId'](
    parseRange('1.0.1'),
    materials.bookId,
  )
  await store.dispatch('AnnotationsStore/deleteAnnotation', { annotation: annotation! })
  expect(listShownIds(materials, 'a')).toEqual(['1.0', '1.10'])
  await expect
    .poll(() => readStoredRecords(materials))
    .toEqual([
      createRecord('1.0', '1.0'),
      expect.objectContaining({
        id: '1.5',
        isDeleted: true,
        modifiedAt: expect.toSatisfy((time) => time > 1),
      }),
      createRecord('1.10', '1.10'),
    ])
})

test('a change from another device updates only the annotations of its block, and not the text in the note editor', async () => {
  const materials = createMaterialsForTest()
  const { store } = materials
  await saveOnOtherDevice(materials, {
    annotations: [createRecord('x', '1.0'), createRecord('y', '2.0', { blockId: 'b' })],
  })
  await materials.load()
  const editing = { ...store.getters['AnnotationsStore/getEditingAnnotationData'], note: 'half a sen' }
  await store.dispatch('AnnotationsStore/changeEditingAnnotationData', editing)
  const changes: unknown[] = []
  store.subscribe(({ type, payload }) => type === 'AnnotationsStore/setAnnotations' && changes.push(payload))
  await saveOnOtherDevice(materials, { annotations: [createRecord('z', '2.9', { blockId: 'b' })] })
  await materials.load()
  expect(changes).toEqual([expect.objectContaining({ blockId: 'b' })])
  expect(store.getters['AnnotationsStore/getEditingAnnotationData'].note).toBe('half a sen')
})

test('annotations and bookmarks stay on their text when the book is published with other paragraph numbers', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  await addAnnotation(materials, '1.3.9')
  await store.dispatch('BookmarkStore/addBookmarkByLocator', { locator: parseRange('1.0--2.4') })
  materials.publishBook(['new', 'a', 'b', 'c'])
  await store.dispatch('MaterialsStore/clearMaterials')
  await materials.load()
  const [annotation] = store.getters['AnnotationsStore/getAnnsByBlockId'](parseRange('2.0.1'), bookId)
  expect([annotation?.start, annotation?.end].join()).toBe('InTextLocator[2.3],InTextLocator[2.9]')
  expect(store.getters['BookmarkStore/getBookBookmarks']({ bookId })[0]?.locator.serialize()).toBe('2.0--3.4')
  expect(store.getters['AnnotationsStore/annotationsIdsByLocator']('2.3.5', bookId)).toEqual([annotation?.id])
})

test('getAnnotationFullSelectedByLocator returns the annotation with exactly this range, or null if there are several', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  const findAnnotation = () =>
    store.getters['AnnotationsStore/getAnnotationFullSelectedByLocator'](parseRange('1.3.9'), bookId)
  await addAnnotation(materials, '1.3.10')
  expect(findAnnotation()).toBeNull()
  await addAnnotation(materials, '1.3.9')
  expect(findAnnotation()?.end.logicalCharOffset).toBe(9)
  await addAnnotation(materials, '1.3.9')
  expect(findAnnotation()).toBeNull()
})

describe('the categories of annotations', () => {
  const buildCategory = (id: number, name: string) =>
    createCategoryBuilder().setId(id).setName(name).setColor('#102030').build()

  test('the category that was used last comes first, and unused ones are sorted by id', async () => {
    const materials = createMaterialsForTest()
    const { store } = materials
    const annotations = [
      createRecord('x', '1.0', { category: 100 }),
      createRecord('y', '1.9', { category: 3, modifiedAt: 2 }),
    ]
    await saveOnOtherDevice(materials, { annotations })
    await saveOnOtherDevice(materials, { categories: [{ id: 100, name: 'Important', color: '#112233' }] })
    await materials.load()
    const categories = store.getters['CategoriesStore/getCategories']
    expect(categories.map(({ id }) => id)).toEqual([3, 100, 1, 2, 4])
    expect(categories[1]).toMatchObject({ label: 'Important', isDefault: false })
  })

  test('if two devices add a category at the same time, both are kept with their annotations', async () => {
    const materials = createMaterialsForTest()
    const { store, bookId } = materials
    await materials.load()
    const id = store.getters['CategoriesStore/getNewCategoryId']
    expect(id).toBeGreaterThanOrEqual(10_000)
    await store.dispatch('CategoriesStore/addCategory', { category: buildCategory(id, 'Law') })
    await addAnnotation(materials, '1.3.9', id)
    await saveOnOtherDevice(materials, { categories: [{ id: 77_777, name: 'Sea', color: '#405060' }] })
    await saveOnOtherDevice(materials, { annotations: [createRecord('sea', '1.5', { category: 77_777 })] })
    await materials.load()
    const customCategories = store.getters['CategoriesStore/getCustomCategories']()
    expect(customCategories.map(({ name }) => name).sort()).toEqual(['Law', 'Sea'])
    const annotations = store.getters['AnnotationsStore/getAnnsByBlockId'](parseRange('1.0.1'), bookId)
    expect(annotations.map(({ category }) => category)).toEqual([id, 77_777])
  })

  test('if two devices change the name and the colour of a category, both changes are kept', async () => {
    const materials = createMaterialsForTest()
    const { store, bookId, documentContext } = materials
    const stored = { id: 20_000, name: 'Law', color: '#102030', modifiedAt: 1 }
    await saveOnOtherDevice(materials, { categories: [stored] })
    await materials.load()
    const [category] = store.getters['CategoriesStore/getCustomCategories']()
    await store.dispatch('CategoriesStore/changeCategory', {
      category: new AnnotationCategory({ ...category!, name: 'Laws' }),
    })
    const later = Date.now() + 1000
    const change = { color: '#405060', modifiedAt: later, fieldTimes: { color: later } }
    await saveOnOtherDevice(materials, { categories: [{ ...stored, ...change }] })
    expect(await CategoriesController.get(documentContext.userRW, bookId)).toContainEqual(
      expect.objectContaining({ name: 'Laws', color: '#405060' }),
    )
  })

  test('a deleted category and its annotations stay deleted, even if another device still has the category', async () => {
    const materials = createMaterialsForTest()
    const { store } = materials
    await materials.load()
    await store.dispatch('CategoriesStore/addCategory', { category: buildCategory(20_000, 'Law') })
    await addAnnotation(materials, '1.3.9', 20_000)
    await addAnnotation(materials, '1.3.9')
    await store.dispatch('CategoriesStore/deleteCategory', { categoryId: 20_000 })
    await saveOnOtherDevice(materials, { categories: [{ id: 20_000, name: 'Law', color: '#102030' }] })
    await materials.load()
    expect(store.getters['CategoriesStore/getCustomCategories']()).toEqual([])
    expect(listShownIds(materials, 'a')).toHaveLength(1)
  })

  test('a note that arrives from another device while its category is being deleted is kept', async () => {
    const materials = createMaterialsForTest()
    const { store, bookId } = materials
    await saveOnOtherDevice(materials, { categories: [{ id: 20_000, name: 'Law', color: '#102030' }] })
    await materials.load()
    const { respond } = materials
    materials.respond = async (...request) => {
      const annotations = [createRecord('late', '1.0', { category: 20_000 })]
      await store.dispatch('AnnotationsStore/initAnnotations', {
        bookId,
        materials: { annotations, categories: [] },
      })
      return respond(...request)
    }
    await store.dispatch('CategoriesStore/deleteCategory', { categoryId: 20_000 })
    expect(listShownIds(materials, 'a')).toEqual(['late'])
  })

  test('all notes from one tab of the dictionary popup share a category, which is not offered for other notes', async () => {
    const materials = createMaterialsForTest()
    const { store } = materials
    await materials.load()
    const createCategory = () =>
      store.dispatch('CategoriesStore/createDictionaryCategory', { tabId: 'wikiId' })
    expect([await createCategory(), await createCategory()]).toEqual([9003, 9003])
    expect(store.getters['CategoriesStore/getCategories']).toHaveLength(5)
    expect(store.getters['CategoriesStore/getShownCategories']).toHaveLength(4)
  })

  test("a user's category keeps its colours even if a category of the dictionary popup has the same name", async () => {
    const materials = createMaterialsForTest()
    const { store } = materials
    await materials.load()
    await store.dispatch('CategoriesStore/addCategory', {
      category: new AnnotationCategory({ ...buildCategory(20_000, 'Translation'), nightColor: '#405060' }),
    })
    await materials.load()
    const [category] = store.getters['CategoriesStore/getCustomCategories']()
    expect(category).toMatchObject({ id: 20_000, name: 'Translation', nightColor: '#405060' })
    expect(await store.dispatch('CategoriesStore/createDictionaryCategory', { tabId: 'translatorId' })).toBe(
      9004,
    )
  })
})

test('if a bookmark cannot be saved or deleted, the list of bookmarks stays as it was', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  const listBookmarks = () =>
    store.getters['BookmarkStore/getBookBookmarks']({ bookId }).map(({ locator }) => locator.serialize())
  const addBookmark = (locator: string) =>
    store.dispatch('BookmarkStore/addBookmarkByLocator', { locator: parseRange(locator) })
  await addBookmark('1.40.44')
  await addBookmark('1.12.14')
  expect(listBookmarks()).toEqual(['1.12.14', '1.40.44'])
  const [bookmark] = store.getters['BookmarkStore/getBookBookmarks']({ bookId })
  const { respond } = materials
  materials.respond = respondWithFailure
  expect((await addBookmark('1.50.51')).ok).toBe(false)
  await store.dispatch('BookmarkStore/deleteBookmark', { bookmark: bookmark!, bookId })
  expect(listBookmarks()).toHaveLength(2)
  materials.respond = respond
  await store.dispatch('BookmarkStore/deleteBookmark', { bookmark: bookmark!, bookId })
  await materials.load()
  expect(listBookmarks()).toEqual(['1.40.44'])
})

test('a bookmark that is saved after the user has opened another book replaces the older one in its own book', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId, openBookId, respond } = materials
  await materials.load()
  const addToFirstParagraph = (locator: string) =>
    addBookmark({ store, bookId, locator: parseRange(locator), router: {} as Router })
  await addToFirstParagraph('1.0.2')
  materials.respond = (...request) => {
    openBookId.value = 'other'
    return respond(...request)
  }
  await addToFirstParagraph('1.4.6')
  openBookId.value = bookId
  await materials.load()
  const listBookmarks = (id: string) =>
    store.getters['BookmarkStore/getBookBookmarks']({ bookId: id }).map(({ locator }) => locator.serialize())
  expect([listBookmarks(bookId), listBookmarks('other')]).toEqual([['1.4.6'], []])
})

test('a hashtag that is used for a second note keeps its id', async () => {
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

test("a hashtag that could not be saved stays in the user's list when the next one is saved", async () => {
  const materials = createMaterialsForTest()
  const { store, documentContext, respond } = materials
  await materials.load()
  const addTag = (name: string) =>
    store.dispatch('NoteHashtagsStore/addNoteHashtagsForUser', { noteHashtags: [{ name }] })
  materials.respond = respondWithFailure
  await expect(addTag('sea')).rejects.toThrow()
  materials.respond = respond
  await addTag('law')
  const stored = await NotesHashtagsController.get(documentContext)
  expect(stored.map(({ name }) => name)).toEqual(['sea', 'law'])
})
