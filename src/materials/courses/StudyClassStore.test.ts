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
const createResponse = (data: unknown, ok = true): ServiceResponse => ({
  ok,
  status: 200,
  statusText: 'OK',
  data,
})
const book = new BookRecord({ id: 'b1', name: 'Bays' })
const classDocument = {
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

test('creating a study class fails if the server does not save it', async () => {
  const studyClass = createStudyClass({ name: 'Ann' })
  request.mockResolvedValueOnce(createResponse(null, false))
  await expect(store.dispatch('StudyClassStore/createStudyClass', { studyClass })).rejects.toThrow()
  request.mockResolvedValueOnce(createResponse({}))
  await store.dispatch('StudyClassStore/createStudyClass', { studyClass })
  const [method, controller, action, data] = request.mock.lastCall!
  expect([method, controller, action]).toEqual(['post', 'StudyClass', 'persist'])
  expect(data).toEqual({ studyClass, type: 'createByClassId' })
  expect(Object.keys(studyClass)).toHaveLength(13)
})

test('an unknown study class has empty data, which is not kept in the store', async () => {
  request.mockResolvedValueOnce(createResponse(null))
  const unknown = await store.dispatch('StudyClassStore/retrieveClassData', { classId: 'unknown' })
  expect(unknown).toEqual(store.getters['StudyClassStore/getClassData']({ classId: 'unknown' }))
  expect(unknown).toMatchObject({ classProperties: {}, teachers: [], userRole: '', course: [], name: '' })
  expect((store as unknown as { state: object }).state).toEqual({
    StudyClassStore: { classes: {} },
    LibraryStore: {},
  })
})

test('a study class is loaded once, with its book and its members', async () => {
  const { getters } = store
  request.mockResolvedValueOnce(createResponse(classDocument))
  const studyClass = await store.dispatch('StudyClassStore/retrieveClassData', { classId: 'c1' })
  expect(studyClass).toMatchObject({
    classProperties: classDocument,
    teachers: [{ userId: 'ann', role: 'Teacher', name: '' }],
    userRole: 'Teacher',
    course: [{ name: 'Bays' }],
    name: 'Reading at sea',
  })
  const student = { classId: 'c1', studentId: 'ben' }
  expect(getters['StudyClassStore/getStudentOfClass'](student)).toMatchObject({ userId: 'ben' })
  expect(getters['StudyClassStore/getStudentOfClass']({ ...student, studentId: 'ann' })).toBeNull()
  await store.dispatch('StudyClassStore/retrieveParticipantsOfClass', { classId: 'c1' })
  expect(request).toHaveBeenCalledTimes(1)
})
