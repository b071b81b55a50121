import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { agentService } from '@/data/agent/agentService'
import type { ServiceResponse } from '@/data/ServiceResponse'
import { RequestService } from '@/data/RequestService'
import { BookRecord } from '@/library/records/BookRecord'
import { createStudyClass } from '@/materials/courses/StudyClassDraft'
import { StudyClassStore } from '@/materials/courses/StudyClassStore'

const request = vi.spyOn(RequestService, 'request')
const answer = (data: unknown, ok = true): ServiceResponse => ({ ok, status: 200, statusText: 'OK', data })
const book = new BookRecord({ id: 'b1', name: 'Bays' })
const document = {
  classId: 'c1',
  publicationId: 'b1',
  name: 'Reading at sea',
  teachers: { ann: { active: true } },
  students: { ben: {} },
}

let store: RootStore

beforeEach(() => {
  request.mockReset()
  vi.spyOn(agentService, 'getOwner').mockReturnValue('ann')
  store = createStoreForTest({
    StudyClassStore,
    LibraryStore: { getters: { getPublicationById: () => (id: string) => (id === 'b1' ? book : null) } },
  })
})

test('a course counts as created once it is stored', async () => {
  const studyClass = createStudyClass({ name: 'Ann' })
  request.mockResolvedValueOnce(answer(null, false))
  await expect(store.dispatch('StudyClassStore/createStudyClass', { studyClass })).rejects.toThrow()
  request.mockResolvedValueOnce(answer({}))
  await store.dispatch('StudyClassStore/createStudyClass', { studyClass })
  const [method, controller, action, data] = request.mock.lastCall!
  expect([method, controller, action]).toEqual(['post', 'StudyClass', 'persist'])
  expect(data).toEqual({ studyClass, type: 'createByClassId' })
  expect(Object.keys(studyClass)).toHaveLength(13)
})

test('a course is known once its document has come; to ask for an unknown one keeps nothing', async () => {
  const { getters } = store
  request.mockResolvedValueOnce(answer(null))
  const unknown = await store.dispatch('StudyClassStore/retrieveClassData', { classId: 'nobody' })
  expect(unknown).toEqual(getters['StudyClassStore/getClassData']({ classId: 'nobody' }))
  expect(unknown).toMatchObject({ classProperties: {}, teachers: [], userRole: '', course: [], name: '' })
  expect((store as unknown as { state: object }).state).toEqual({
    StudyClassStore: { classes: {} },
    LibraryStore: {},
  })

  request.mockResolvedValueOnce(answer(document))
  const known = await store.dispatch('StudyClassStore/retrieveClassData', { classId: 'c1' })
  expect(known).toMatchObject({
    classProperties: document,
    teachers: [{ userId: 'ann', role: 'Teacher', name: '' }],
    userRole: 'Teacher',
    course: [{ name: 'Bays' }],
    name: 'Reading at sea',
  })
  const student = { classId: 'c1', studentId: 'ben' }
  expect(getters['StudyClassStore/getStudentOfClass'](student)).toMatchObject({ userId: 'ben' })
  expect(getters['StudyClassStore/getStudentOfClass']({ ...student, studentId: 'ann' })).toBeNull()
  await store.dispatch('StudyClassStore/retrieveParticipantsOfClass', { classId: 'c1' })
  expect(request).toHaveBeenCalledTimes(2)
})
