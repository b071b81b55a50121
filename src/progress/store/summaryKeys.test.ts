import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { RequestService } from '@/data/RequestService'
import { ActivityStore } from '@/progress/ActivityStore'
import { ProgressStore } from '@/progress/ProgressStore'

const answer = { ok: true, status: 200, statusText: '', data: {} }
const request = vi.spyOn(RequestService, 'request')
const getAll = vi.spyOn(VocabularyAssessmentService, 'getAllUserResults')

const userId = ref('reader')

const createStore = () =>
  createStoreForTest({
    ActivityStore,
    ProgressStore,
    VocabularyAssessmentStore,
    LibraryStore: { getters: { getSuggestedBooks: () => [] }, actions: { reinitState: async () => null } },
    UserStore: { getters: { getUserId: () => userId.value, isAuthenticated: () => true } },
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

test('what a guest has asked for does not empty what is known of the reader who has signed in since', async () => {
  const late = PromiseUtils.createDeferred<typeof answer>()
  request.mockReturnValue(late.promise)
  const store = createStore()
  const asking = [
    store.dispatch('ActivityStore/fillUserActivity'),
    store.dispatch('ProgressStore/fillLibraryProgress'),
  ]
  userId.value = 'somebody else'
  store.commit('ActivityStore/setUserActivity', { settings: { goal: 20, weekdays: [], changedAt: 1 } })
  store.commit('ProgressStore/setLibraryProgress', { book: { completed: true } })
  late.resolve(answer)
  await Promise.all(asking)
  expect(store.getters['ActivityStore/getUserActivitySettings']?.goal).toBe(20)
  expect(store.getters['ProgressStore/getPublicationProgress']('book').completed).toBe(true)
})
