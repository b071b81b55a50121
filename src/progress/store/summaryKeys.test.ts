import { beforeEach, expect, test, vi } from 'vitest'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { RequestService } from '@/data/RequestService'
import { ProgressStore } from '@/progress/ProgressStore'

const answer = { ok: true, status: 200, statusText: '', data: {} }
const request = vi.spyOn(RequestService, 'request')
const getAll = vi.spyOn(VocabularyAssessmentService, 'getAllUserResults')

const createStore = () =>
  createStoreForTest({
    ProgressStore,
    VocabularyAssessmentStore,
    LibraryStore: { getters: { getSuggestedBooks: () => [] }, actions: { reinitState: async () => null } },
    UserStore: { getters: { getUserId: () => 'reader' } },
  })

beforeEach(() => {
  getAll.mockReset().mockResolvedValue([])
  request.mockReset().mockResolvedValue(answer)
})

test('who has never taken the vocabulary test is asked about once, not with each document', async () => {
  const store = createStore()
  await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
  await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
  expect(getAll).toHaveBeenCalledOnce()
})

test('a test result that was sent late holds up nothing when the results do not come afterwards', async () => {
  const result = { level: 3, bookLevel: 1.87, masteryLevel: 1700, completed: false }
  localStorage.setItem('waitingAssessmentResults', JSON.stringify([{ userId: 'reader', result }]))
  vi.spyOn(VocabularyAssessmentService, 'saveAssessmentResult').mockResolvedValue(true)
  getAll.mockResolvedValueOnce(undefined)
  const store = createStore()
  await store.dispatch('VocabularyAssessmentStore/fetchAllUserResults')
  expect(store.getters['VocabularyAssessmentStore/areResultsKnown']).toBe(true)
})
