/*
 * Checks how study classes are created, changed, found and cancelled. The context has two
 * databases: `query` holds what came from the server, and `userRW` holds the changes of the user
 * `ann`. Tests put server copies into `query` directly, while the handlers write to `userRW`, and
 * the results show how both are combined.
 */
import { beforeAll, expect, test } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'
import { StudyClass } from '@/data/controllers/StudyClass'

const { persist, searchstudyclasses, info, cancelstudyclass } = StudyClass
const studyClass = { publicationId: 'b1', publicationType: 'Book' }

// `StudyClass` asks this service for the cancelled state and the membership statuses, so it has to
// be ready before the first test.
beforeAll(() => StudyProjectConfigService.init({ parameters: BuiltInConfiguration }))

test('a new study class has the user as teacher and default values, and changing a field keeps the others', async () => {
  const context = createDocumentContextForTest()
  const request = { studyClass: { ...studyClass, classId: 'c1' } }
  expect(await persist(request, context)).toMatchObject({ ok: true, id: 'course-c1' })
  const created = await info({ classId: 'c1' }, context)
  expect(created).toMatchObject({
    ...studyClass,
    type: 'StudyClass',
    classType: 'Institutional',
    status: 'Active',
    expectedDuration: 1800000,
    teachers: { ann: { active: true, actions: [{ actionType: 'ClassWasCreatedByTeacher', comment: '' }] } },
  })
  expect(created?.studyWeekDays).toHaveLength(7)
  // Sends only the id and the new name. The publication must come from the stored class.
  await persist({ studyClass: { classId: 'c1', name: 'Loft' } }, context)
  expect(await info({ classId: 'c1' }, context)).toMatchObject({ ...studyClass, name: 'Loft' })
  // The copy from the server does not have the change yet.
  const outdatedCopy = { ...created, _id: 'course-c1', _rev: undefined, name: 'Attic' }
  // The revision is cleared because it belongs to the document in `userRW`, and this copy is new
  // in `query`.
  await context.query.put(outdatedCopy)
  // Both databases have `course-c1`, but the search returns it once. The user's document is merged
  // last, so `Loft` replaces `Attic`.
  expect(await searchstudyclasses(undefined, context)).toMatchObject([{ classId: 'c1', name: 'Loft' }])
  // Without a `classId` this is a new class under a generated id, so no stored class can supply
  // the missing type.
  await expect(persist({ studyClass: { publicationId: 'b1' } }, context)).rejects.toThrow('publicationType')
})

// The searching user is `ann`. In the third case she has declined as a student but is still found
// as an active teacher. In the last case the cancelled status excludes the class before her
// membership is considered.
test.each([
  ['an accepted student', 1, 'Accepted', 'ben', 'Active'],
  ['a declined student', 0, 'Declined', 'ben', 'Active'],
  ['a declined student who is the teacher', 1, 'Declined', 'ann', 'Active'],
  ['an accepted student of a cancelled class', 0, 'Accepted', 'ben', 'Cancelled'],
])(
  'the number of study classes that a search by %s returns is %i',
  async (_title, count, confirmationStatus, teacher, status) => {
    const context = createDocumentContextForTest()
    const document = {
      _id: 'course-c1',
      type: 'StudyClass',
      status,
      teachers: { [teacher]: { active: true } },
      students: { ann: { confirmationStatus, teacherConfirmationStatus: 'Accepted' } },
    }
    // The class is only in `query`, as if the user had never changed it.
    await context.query.put(document)
    expect(await searchstudyclasses(undefined, context)).toHaveLength(count)
  },
)

test('a study class that the user has never changed can be cancelled', async () => {
  const context = createDocumentContextForTest()
  await context.query.put({ _id: 'course-c1', type: 'StudyClass', ...studyClass })
  await cancelstudyclass({ classId: 'c1', comment: 'Holidays' }, context)
  // `info` reads only `userRW`, so finding the publication here proves that cancelling copied the
  // server's fields there.
  expect(await info({ classId: 'c1' }, context)).toMatchObject({
    ...studyClass,
    status: 'Cancelled',
    messageComment: 'Holidays',
  })
  expect(context.destroyLocalDB).toHaveBeenCalledWith('course_c1')
  // Neither database has `c2`, so there is nothing to cancel and the request fails instead of
  // creating a class.
  await expect(cancelstudyclass({ classId: 'c2', comment: '' }, context)).rejects.toMatchObject({
    status: 404,
  })
})
