import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { RestClient } from '@/data/RestClient'
import { SyllabusStore } from '@/editor/SyllabusStore'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import type { SyllabusSection } from '@/editor/syllabus/SyllabusSection'
import type { SyllabusView } from '@/editor/syllabus/SyllabusView'
import { BookRecord } from '@/library/records/BookRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { StudyGuideRecord } from '@/library/records/study/StudyGuideRecord'

const HOUR = 3_600_000
const publications: PublicationRecord[] = [
  new BookRecord({ id: 'long', name: 'Long', author: 'A', readingTime: 3 * HOUR, difficulty: 4 }),
  new BookRecord({ id: 'short', name: 'Short', author: 'B', readingTime: HOUR, difficulty: 8 }),
  new StudyGuideRecord({ _id: 'guide', name: 'Guide', author: 'C', bookId: 'short' }),
]
const findPublication = (id: string) => publications.find((publication) => publication.id === id) ?? null
const getPublication = (id: string): PublicationRecord => findPublication(id)!

/** The syllabuses on the server, by id. */
const storedSyllabuses = new Map<string, StoredSyllabus>()
const request = vi.spyOn(RestClient, 'restRequest')
const actualizeSyllabus = vi.fn()
const openSystemExceptionToaster = vi.fn()
const createResponse = (data: unknown) => ({ status: 200, statusText: 'OK', data }) as never

let store: RootStore

beforeEach(() => {
  vi.clearAllMocks()
  request.mockImplementation(async (_method, _controller, action, data) => {
    const { id = '', studyCourse } = data as { id?: string; studyCourse?: StoredSyllabus }
    if (studyCourse) storedSyllabuses.set(studyCourse.id, structuredClone(studyCourse))
    return createResponse(action === 'studyCourse' ? (storedSyllabuses.get(id) ?? {}) : {})
  })
  store = createStoreForTest({
    SyllabusStore,
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
    LibraryStore: {
      getters: { getPublicationById: () => findPublication },
      actions: { initState: async () => null, actualizeSyllabus },
    },
    ContextStore: { getters: { getSystemLanguage: () => 'fr' } },
    UserStore: { getters: { getUser: () => ({ name: 'Rufus' }) as never, getUserId: () => 'u1' } },
  })
})

async function openSyllabus(syllabusId = ''): Promise<SyllabusView> {
  await store.dispatch('SyllabusStore/initSyllabus', { syllabusId })
  return store.getters['SyllabusStore/getSyllabusView'](syllabusId)!
}
const saveSyllabus = (syllabusView: SyllabusView) =>
  store.dispatch('SyllabusStore/saveSyllabus', { syllabusView })
const getItemNames = ({ studyCourseItems }: SyllabusView) =>
  studyCourseItems.map((item) => ('name' in item ? item.name : item.type))

test('changes that an editor makes while a syllabus is being saved are saved afterwards, with a single request', async () => {
  const syllabus = await openSyllabus()
  expect(request).not.toHaveBeenCalled()
  syllabus.addStudyCourseItem('Book', getPublication('long'))
  syllabus.addStudyCourseItem('section item')
  syllabus.addStudyCourseItem('Book', getPublication('short'))
  const slowResponse = PromiseUtils.createDeferred<never>()
  request.mockResolvedValueOnce(createResponse({})).mockReturnValueOnce(slowResponse.promise)
  const firstSave = saveSyllabus(syllabus)
  await expect.poll(() => request.mock.calls.length).toBe(2)
  const [longBook, section] = syllabus.studyCourseItems
  syllabus.moveItemDown(longBook!.id)
  const secondSave = saveSyllabus(syllabus)
  syllabus.moveItemUp(section!.id)
  syllabus.moveItemDown(longBook!.id)
  const thirdSave = saveSyllabus(syllabus)
  slowResponse.resolve(createResponse({}))
  await firstSave
  expect(syllabus.isUnsaved).toBe(true)
  await Promise.all([secondSave, thirdSave])
  expect(syllabus.isUnsaved).toBe(false)
  expect(request.mock.calls.filter(([, , action]) => action === 'persist')).toHaveLength(2)

  const reopened = await openSyllabus(syllabus.id)
  expect(getItemNames(reopened)).toEqual(['section item', 'Short', 'Long'])
  expect(reopened.studyCourseItems[0]).toMatchObject({
    indexLabel: 1,
    readingTime: 4 * HOUR,
    difficulty: '5.0',
  })
  expect(storedSyllabuses.get(syllabus.id)).toMatchObject({
    type: 'StudyCourse',
    author: 'Rufus',
    userId: 'u1',
    language: 'fr',
    readingTime: 4 * HOUR,
    difficulty: '5.0',
    publicationStatus: 0,
  })
  expect(actualizeSyllabus.mock.lastCall?.[1]).toMatchObject({ studyCourse: { _id: syllabus.id } })
})

test('changes of another editor are merged when the syllabus is saved', async () => {
  const syllabus = await openSyllabus()
  for (const id of ['long', 'short']) syllabus.addStudyCourseItem('Book', getPublication(id))
  await saveSyllabus(syllabus)
  const stored = storedSyllabuses.get(syllabus.id)!
  const items = [stored.items[1]!, { id: 'x', type: 'Book', bookId: 'long' }]
  storedSyllabuses.set(syllabus.id, { ...stored, name: 'Theirs', items, modifiedAt: stored.modifiedAt + 1 })

  syllabus.updateMetaInfo({ name: '', description: 'Mine' })
  syllabus.addStudyCourseItem('section item')
  await saveSyllabus(syllabus)
  expect(storedSyllabuses.get(syllabus.id)).toMatchObject({
    name: 'Theirs',
    description: 'Mine',
    readingTime: 4 * HOUR,
  })
  expect(getItemNames(syllabus)).toEqual(['Short', 'section item', 'Long'])
  expect(syllabus.studyCourseItems[syllabus.indexSelectedItem]?.type).toBe('section item')
  syllabus.moveItemUp('x')
  await saveSyllabus(syllabus)
  const saved = storedSyllabuses.get(syllabus.id)!
  expect(saved.items.map(({ id }) => id)).toEqual(syllabus.studyCourseItems.map(({ id }) => id))

  const renamed = saved.items.map((item) =>
    item.type === 'section item' ? { ...item, title: 'Week 1' } : item,
  )
  storedSyllabuses.set(syllabus.id, { ...saved, items: renamed, modifiedAt: saved.modifiedAt + 1 })
  syllabus.updateMetaInfo({ name: 'Ours', description: '' })
  await saveSyllabus(syllabus)
  expect(storedSyllabuses.get(syllabus.id)).toMatchObject({ name: 'Ours', items: renamed })
})

test('the selected item of a syllabus stays selected when the list changes, and new items are inserted after it', async () => {
  const syllabus = await openSyllabus()
  const getSelectedId = () => syllabus.studyCourseItems[syllabus.indexSelectedItem]?.id
  for (const id of ['long', 'short', 'long']) syllabus.addStudyCourseItem('Book', getPublication(id))
  const [first, second, third] = syllabus.studyCourseItems.map(({ id }) => id) as [string, string, string]
  expect(getSelectedId()).toBe(third)
  syllabus.setIndexSelectedItem(second)
  syllabus.moveItemDown(first)
  expect(getSelectedId()).toBe(second)
  syllabus.deleteItem(third)
  expect(getSelectedId()).toBe(second)
  syllabus.addStudyCourseItem('section item')
  expect(getItemNames(syllabus)).toEqual(['Short', 'section item', 'Long'])
  syllabus.deleteItem(getSelectedId()!)
  expect(getSelectedId()).toBe(second)
  syllabus.deleteItem(second)
  expect(syllabus.indexSelectedItem).toBe(-1)
  syllabus.moveItemUp(first)
  syllabus.moveItemDown('missing')
  syllabus.addStudyCourseItem('Book', getPublication('guide'))
  expect(getItemNames(syllabus)).toEqual(['Short', 'Long'])
  expect(syllabus.studyCourseItems[0]).toMatchObject({
    bookId: 'short',
    studyGuideName: 'Guide',
    studyGuideAuthor: 'C',
  })
})

test('a section of a syllabus shows the reading time and difficulty of the books up to the next section', async () => {
  const syllabus = await openSyllabus()
  for (const id of ['section', 'long', 'section', 'short', 'section']) {
    if (id === 'section') syllabus.addStudyCourseItem('section item')
    else syllabus.addStudyCourseItem('Book', getPublication(id))
  }
  const sections = syllabus.studyCourseItems.filter((item): item is SyllabusSection => 'indexLabel' in item)
  expect(
    sections.map(({ indexLabel, readingTime, difficulty }) => [indexLabel, readingTime, difficulty]),
  ).toEqual([
    [1, 3 * HOUR, '4.0'],
    [2, HOUR, '8.0'],
    [3, 0, '0.0'],
  ])
})

test('a syllabus that does not exist is not opened', async () => {
  // Every object has a property with this name, so a lookup in a plain object would find something.
  expect(await openSyllabus('constructor')).toBeUndefined()
})

test('opening a syllabus fails if the server refuses the request', async () => {
  request.mockResolvedValueOnce(createResponse({ message: 'Only editors can do this.' }))
  await expect(openSyllabus('refused')).rejects.toThrow()
})

test.each([
  ['the device is offline', async () => Promise.reject(new Error('offline'))],
  ['another editor has just saved a newer version', async () => createResponse({ modifiedAt: Infinity })],
])('if %s, an error message is shown, and the syllabus stays unsaved', async (_title, respond) => {
  const syllabus = await openSyllabus()
  // Without a successful save, the message would not be shown again after the failure in the previous case.
  await saveSyllabus(syllabus)
  actualizeSyllabus.mockClear()
  request.mockImplementation(respond)
  await saveSyllabus(syllabus)
  expect(syllabus.isUnsaved).toBe(true)
  expect(openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect(actualizeSyllabus).not.toHaveBeenCalled()
})

test('items with an unknown type, and books that are not in the catalogue, stay in the syllabus when it is saved', async () => {
  const syllabus = await openSyllabus()
  await saveSyllabus(syllabus)
  const stored = storedSyllabuses.get(syllabus.id)!
  const item = { id: 'x', type: 'film', length: 5 }
  storedSyllabuses.set(syllabus.id, {
    ...stored,
    items: [item, { id: 'y', type: 'Book', bookId: 'gone', name: 'Gone' }],
  })
  const reopened = await openSyllabus(syllabus.id)
  reopened.updateMetaInfo({ name: 'Renamed', description: '' })
  await saveSyllabus(reopened)
  expect(storedSyllabuses.get(syllabus.id)).toMatchObject({
    name: 'Renamed',
    items: [item, { name: 'Gone' }],
  })
})
