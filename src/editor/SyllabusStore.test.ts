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
const find = (id: string) => publications.find((publication) => publication.id === id) ?? null
const publication = (id: string): PublicationRecord => find(id)!

const courses = new Map<string, StoredSyllabus>()
const request = vi.spyOn(RestClient, 'restRequest')
const actualizeSyllabus = vi.fn()
const openSystemExceptionToaster = vi.fn()
const answer = (data: unknown) => ({ status: 200, statusText: 'OK', data }) as never

let store: RootStore

beforeEach(() => {
  vi.clearAllMocks()
  request.mockImplementation(async (_method, _controller, action, data) => {
    const { id = '', studyCourse } = data as { id?: string; studyCourse?: StoredSyllabus }
    if (studyCourse) courses.set(studyCourse.id, structuredClone(studyCourse))
    return answer(action === 'studyCourse' ? (courses.get(id) ?? {}) : {})
  })
  store = createStoreForTest({
    SyllabusStore,
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
    LibraryStore: {
      getters: { getPublicationById: () => find },
      actions: { initState: async () => null, actualizeSyllabus },
    },
    ContextStore: { getters: { getSystemLanguage: () => 'fr' } },
    UserStore: { getters: { getUser: () => ({ name: 'Rufus' }) as never, getUserId: () => 'u1' } },
  })
})

async function open(syllabusId = ''): Promise<SyllabusView> {
  await store.dispatch('SyllabusStore/initSyllabus', { syllabusId })
  return store.getters['SyllabusStore/getSyllabusView'](syllabusId)!
}
const save = (syllabusView: SyllabusView) => store.dispatch('SyllabusStore/saveSyllabus', { syllabusView })
const names = ({ studyCourseItems }: SyllabusView) =>
  studyCourseItems.map((item) => ('name' in item ? item.name : item.type))

test('a course is stored as it stands after the last change, however slow the first save is', async () => {
  const course = await open()
  expect(request).not.toHaveBeenCalled()
  course.addStudyCourseItem('Book', publication('long'))
  course.addStudyCourseItem('section item')
  course.addStudyCourseItem('Book', publication('short'))
  const sending = PromiseUtils.createDeferred<never>()
  request.mockResolvedValueOnce(answer({})).mockReturnValueOnce(sending.promise)
  const first = save(course)
  await expect.poll(() => request.mock.calls.length).toBe(2)
  const [long, section] = course.studyCourseItems
  course.moveItemDown(long!.id)
  const second = save(course)
  course.moveItemUp(section!.id)
  course.moveItemDown(long!.id)
  const third = save(course)
  sending.resolve(answer({}))
  await first
  expect(course.isUnsaved).toBe(true)
  await Promise.all([second, third])
  expect(course.isUnsaved).toBe(false)
  expect(request.mock.calls.filter(([, , action]) => action === 'persist')).toHaveLength(2)

  const opened = await open(course.id)
  expect(names(opened)).toEqual(['section item', 'Short', 'Long'])
  expect(opened.studyCourseItems[0]).toMatchObject({
    indexLabel: 1,
    readingTime: 4 * HOUR,
    difficulty: '5.0',
  })
  expect(courses.get(course.id)).toMatchObject({
    type: 'StudyCourse',
    author: 'Rufus',
    userId: 'u1',
    language: 'fr',
    readingTime: 4 * HOUR,
    difficulty: '5.0',
    publicationStatus: 0,
  })
  expect(actualizeSyllabus.mock.lastCall?.[1]).toMatchObject({ studyCourse: { _id: course.id } })
})

test('what another page has made of the course meanwhile stays, and is shown here too', async () => {
  const course = await open()
  for (const id of ['long', 'short']) course.addStudyCourseItem('Book', publication(id))
  await save(course)
  const stored = courses.get(course.id)!
  const items = [stored.items[1]!, { id: 'x', type: 'Book', bookId: 'long' }]
  courses.set(course.id, { ...stored, name: 'Theirs', items, modifiedAt: stored.modifiedAt + 1 })

  course.updateMetaInfo({ name: '', description: 'Mine' })
  course.addStudyCourseItem('section item')
  await save(course)
  expect(courses.get(course.id)).toMatchObject({ name: 'Theirs', description: 'Mine', readingTime: 4 * HOUR })
  expect(names(course)).toEqual(['Short', 'section item', 'Long'])
  expect(course.studyCourseItems[course.indexSelectedItem]?.type).toBe('section item')
  course.moveItemUp('x')
  await save(course)
  expect(courses.get(course.id)?.items.map(({ id }) => id)).toEqual(
    course.studyCourseItems.map(({ id }) => id),
  )
})

test('the selection stays with its item, and new items go behind it', async () => {
  const course = await open()
  const selected = () => course.studyCourseItems[course.indexSelectedItem]?.id
  for (const id of ['long', 'short', 'long']) course.addStudyCourseItem('Book', publication(id))
  const [first, second, third] = course.studyCourseItems.map(({ id }) => id) as [string, string, string]
  expect(selected()).toBe(third)
  course.setIndexSelectedItem(second)
  course.moveItemDown(first)
  expect(selected()).toBe(second)
  course.deleteItem(third)
  expect(selected()).toBe(second)
  course.addStudyCourseItem('section item')
  expect(names(course)).toEqual(['Short', 'section item', 'Long'])
  course.deleteItem(selected()!)
  expect(selected()).toBe(second)
  course.deleteItem(second)
  expect(course.indexSelectedItem).toBe(-1)
  course.moveItemUp(first)
  course.moveItemDown('nobody')
  course.addStudyCourseItem('Book', publication('guide'))
  expect(names(course)).toEqual(['Short', 'Long'])
  expect(course.studyCourseItems[0]).toMatchObject({
    bookId: 'short',
    studyGuideName: 'Guide',
    studyGuideAuthor: 'C',
  })
})

test('a section counts the items up to the next one', async () => {
  const course = await open()
  for (const id of ['section', 'long', 'section', 'short', 'section']) {
    if (id === 'section') course.addStudyCourseItem('section item')
    else course.addStudyCourseItem('Book', publication(id))
  }
  const sections = course.studyCourseItems.filter((item): item is SyllabusSection => 'indexLabel' in item)
  expect(
    sections.map(({ indexLabel, readingTime, difficulty }) => [indexLabel, readingTime, difficulty]),
  ).toEqual([
    [1, 3 * HOUR, '4.0'],
    [2, HOUR, '8.0'],
    [3, 0, '0.0'],
  ])
})

test('what cannot be read is no course, and what cannot be stored says so', async () => {
  expect(await open('constructor')).toBeUndefined()
  request.mockResolvedValueOnce(answer({ message: 'Only editors can do this.' }))
  await expect(open('refused')).rejects.toThrow()
  const course = await open()
  request.mockRejectedValue(new Error('offline'))
  await save(course)
  expect(course.isUnsaved).toBe(true)
  expect(openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect(actualizeSyllabus).not.toHaveBeenCalled()
})

test('what others have stored of an item of a new type stays', async () => {
  const course = await open()
  await save(course)
  const stored = courses.get(course.id)!
  const item = { id: 'x', type: 'film', length: 5 }
  courses.set(course.id, {
    ...stored,
    items: [item, { id: 'y', type: 'Book', bookId: 'gone', name: 'Gone' }],
  })
  const opened = await open(course.id)
  opened.updateMetaInfo({ name: 'Renamed', description: '' })
  await save(opened)
  expect(courses.get(course.id)).toMatchObject({ name: 'Renamed', items: [item, { name: 'Gone' }] })
})
