import { beforeAll, expect, test } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'
import { StudyClass } from '@/data/controllers/StudyClass'

const { persist, searchstudyclasses, info, cancelstudyclass } = StudyClass
const studyClass = { publicationId: 'b1', publicationType: 'Book' }

beforeAll(() => StudyProjectConfigService.init({ parameters: BuiltInConfiguration }))

test('a new class has its teacher and the usual days; a change leaves the rest as it was', async () => {
  const place = createDocumentContextForTest()
  const request = { studyClass: { ...studyClass, classId: 'c1' } }
  expect(await persist(request, place)).toMatchObject({ ok: true, id: 'course-c1' })
  const created = await info({ classId: 'c1' }, place)
  expect(created).toMatchObject({
    ...studyClass,
    type: 'StudyClass',
    classType: 'Institutional',
    status: 'Active',
    expectedDuration: 1800000,
    teachers: { ann: { active: true, actions: [{ actionType: 'ClassWasCreatedByTeacher', comment: '' }] } },
  })
  expect(created?.studyWeekDays).toHaveLength(7)
  await persist({ studyClass: { classId: 'c1', name: 'Loft' } }, place)
  expect(await info({ classId: 'c1' }, place)).toMatchObject({ ...studyClass, name: 'Loft' })
  expect(await searchstudyclasses(undefined, place)).toMatchObject([{ classId: 'c1' }])
  await expect(persist({ studyClass: { publicationId: 'b1' } }, place)).rejects.toThrow('publicationType')
})

test.each([
  { name: 'a declined student', student: { confirmationStatus: 'Declined' }, isActive: false },
  { name: 'an accepted student', student: {}, isActive: true },
  {
    name: 'a declined student who teaches',
    student: { confirmationStatus: 'Declined' },
    teacher: 'ann',
    isActive: true,
  },
  { name: 'an accepted student of a cancelled class', student: {}, status: 'Cancelled', isActive: false },
])('$name: listed $isActive', async ({ student, teacher = 'ben', status, isActive }) => {
  const place = createDocumentContextForTest()
  const document = {
    _id: 'course-c1',
    type: 'StudyClass',
    status,
    teachers: { [teacher]: { active: true } },
    students: { ann: { confirmationStatus: 'Accepted', teacherConfirmationStatus: 'Accepted', ...student } },
  }
  await place.query.put(document)
  expect(await searchstudyclasses(undefined, place)).toHaveLength(isActive ? 1 : 0)
})

test('a class that only the server lists can be cancelled', async () => {
  const place = createDocumentContextForTest()
  await place.query.put({ _id: 'course-c1', type: 'StudyClass', ...studyClass })
  await cancelstudyclass({ classId: 'c1', comment: 'Holidays' }, place)
  expect(await info({ classId: 'c1' }, place)).toMatchObject({
    ...studyClass,
    status: 'Cancelled',
    messageComment: 'Holidays',
  })
  expect(place.destroyLocalDB).toHaveBeenCalledWith('course_c1')
  await expect(cancelstudyclass({ classId: 'c2', comment: '' }, place)).rejects.toMatchObject({ status: 404 })
})
