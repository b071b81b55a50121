import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { runStoreHooks } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { RequestService } from '@/data/RequestService'
import { ActivityStore } from '@/progress/ActivityStore'
import { ProgressStore } from '@/progress/ProgressStore'

const response = { ok: true, status: 200, statusText: '', data: {} }
const request = vi.spyOn(RequestService, 'request')
const getAllUserResults = vi.spyOn(VocabularyAssessmentService, 'getAllUserResults')

const userId = ref('ann')

const createStore = () =>
  createStoreForTest({
    ActivityStore,
    ProgressStore,
    VocabularyAssessmentStore,
    LibraryStore: {
      getters: { getSuggestedBooks: () => [{ id: 'book', wordsCount: 9000 } as never] },
      actions: { reinitState: async () => null },
    },
    UserStore: { getters: { getUserId: () => userId.value, isAuthenticated: () => true } },
  })

type Store = ReturnType<typeof createStore>

function showProgress(store: Store): void {
  store.commit('ActivityStore/setUserActivity', { settings: { goal: 20, weekdays: [], changedAt: 1 } })
  store.commit('ProgressStore/setLibraryProgress', { book: { completed: true } })
  store.commit('ProgressStore/setSuggestionsProgressData', { book: { readWords: 1400 } })
}

/** Returns the values that `showProgress` has set. */
const getShownProgress = ({ getters }: Store) => ({
  goal: getters['ActivityStore/getUserActivitySettings']?.goal,
  isBookCompleted: getters['ProgressStore/getPublicationProgress']('book').completed,
  minutesInSuggestedBooks: getters['ProgressStore/getMinutesPassedInSuggestionSet'],
})

beforeEach(() => {
  getAllUserResults.mockReset().mockResolvedValue([])
  request.mockReset().mockResolvedValue(response)
})

test('assessment results are requested only once, even if there are none', async () => {
  const store = createStore()
  await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
  await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
  expect(getAllUserResults).toHaveBeenCalledOnce()
})

test('uploading a waiting assessment result does not block the loading of results', async () => {
  const result = { level: 3, bookLevel: 1.87, masteryLevel: 1700, completed: false }
  localStorage.setItem('waitingAssessmentResults', JSON.stringify([{ userId: 'ann', result }]))
  vi.spyOn(VocabularyAssessmentService, 'saveAssessmentResult').mockResolvedValue(true)
  getAllUserResults.mockResolvedValueOnce(undefined)
  const store = createStore()
  await store.dispatch('VocabularyAssessmentStore/fetchAllUserResults')
  expect(store.getters['VocabularyAssessmentStore/areResultsKnown']).toBe(true)
})

test('a late response for the previous user does not replace the data of the current user', async () => {
  const pending = PromiseUtils.createDeferred()
  request.mockImplementation(async (_method, _controller, action) => {
    await pending.promise
    const data = action === 'resetBookProgress' ? [undefined, { progressSummary: {} }] : {}
    return { ...response, data } as never
  })
  const store = createStore()
  const requests = [
    store.dispatch('ActivityStore/fillUserActivity'),
    store.dispatch('ProgressStore/fillLibraryProgress'),
    store.dispatch('ProgressStore/retrieveSuggestionsProgress'),
    store.dispatch('ActivityStore/saveUserActivitySettings', { goal: 10, weekdays: [], changedAt: 0 }),
    store.dispatch('ProgressStore/clearPublicationProgress', { bookId: 'book', type: 'Book' }),
  ]
  await expect.poll(() => request).toHaveBeenCalledTimes(requests.length)
  userId.value = 'ben'
  showProgress(store)
  const shownProgress = getShownProgress(store)
  pending.resolve()
  await Promise.all(requests)
  expect(getShownProgress(store)).toEqual(shownProgress)
})

test("failed requests leave the user's progress as it is, and a goal that was not saved is reported", async () => {
  request.mockResolvedValue({ ...response, ok: false, data: null as never })
  const store = createStore()
  showProgress(store)
  const shownProgress = getShownProgress(store)
  expect(shownProgress).toEqual({ goal: 20, isBookCompleted: true, minutesInSuggestedBooks: 10 })
  await store.dispatch('ActivityStore/fillUserActivity')
  await store.dispatch('ProgressStore/fillLibraryProgress')
  await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
  const settings = { goal: 10, weekdays: [], changedAt: 0 }
  await expect(store.dispatch('ActivityStore/saveUserActivitySettings', settings)).rejects.toThrow(
    'not saved',
  )
  expect(getShownProgress(store)).toEqual(shownProgress)
})

test('the progress in the library stays when a book is closed, and disappears at sign-out', async () => {
  const store = createStore()
  showProgress(store)
  const shownProgress = getShownProgress(store)
  await runStoreHooks(store, 'onReaderReset')
  expect(getShownProgress(store)).toEqual(shownProgress)
  await runStoreHooks(store, 'onSignOut')
  expect(getShownProgress(store)).toEqual({
    goal: undefined,
    isBookCompleted: false,
    minutesInSuggestedBooks: null,
  })
})
