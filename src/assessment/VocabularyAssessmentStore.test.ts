/*
 * Plays assessments through `AssessmentStore` and checks what `VocabularyAssessmentStore` shows,
 * saves and sends again later. The requests are mocked: `saveResultOnServer` adds to
 * `savedResults`, and the mocks for the latest result and for all results read from it, so that a
 * saved result comes back as from a server. The stores for the user, the library, popups and
 * progress are small stubs. A test signs in another user by changing `userId`, often while a
 * request is still pending.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ref } from 'vue'
import { AssessmentStore } from '@/assessment/AssessmentStore'
import type { AssessmentResult, UnsavedResult } from '@/assessment/results/AssessmentResult'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { clearUserData } from '@/session/clearUserData'

let store: RootStore
/**
 * A ref, so that whatever Vue computes from it, such as a cached getter, is computed again when a
 * test switches users.
 */
const userId = ref('')
/** The results that the server has saved. */
let savedResults: AssessmentResult[]
/**
 * Runs on through all tests, so that no two questions have the same text.
 */
let questionCount = 0
const openErrorToaster = vi.fn(async () => undefined)
const reinitState = vi.fn(async () => null)

const getQuestions = vi.spyOn(VocabularyAssessmentService, 'getBncTestsByLevel')
const saveResult = vi.spyOn(VocabularyAssessmentService, 'saveAssessmentResult')
const getLatest = vi.spyOn(VocabularyAssessmentService, 'getLatestUserResult')
const getAll = vi.spyOn(VocabularyAssessmentService, 'getAllUserResults')
const generateSuggestions = vi.spyOn(PublicationsRequestService, 'generateSuggestions')

/**
 * The position in the list serves as the time, 1 for the first result and 2 for the second, so the
 * last entry is also the latest.
 */
const saveResultOnServer = async (result: UnsavedResult): Promise<boolean> => {
  savedResults.push({ ...result, passedAt: savedResults.length + 1 })
  return true
}

/** Answers a question for each character: "+" correctly, "-" incorrectly. */
async function answerQuestions(answers: string): Promise<void> {
  // One answer at a time, because the store ignores an answer until the question after the
  // previous one is displayed.
  for (const answer of answers) {
    await store.dispatch(
      answer === '+' ? 'AssessmentStore/processCorrectAnswer' : 'AssessmentStore/processIncorrectAnswer',
    )
  }
}

beforeEach(async () => {
  // Local storage is not cleared between tests, and the results that wait there belong to a user.
  // A new id keeps a test from sending what an earlier one has left behind.
  userId.value = `user-${Math.random()}`
  savedResults = []
  openErrorToaster.mockClear()
  saveResult.mockClear()
  reinitState.mockClear()
  getQuestions.mockImplementation(async (level, amount) =>
    Array.from({ length: amount }, () => ({
      question: `<b>word</b> ${level}.${questionCount++}`,
      answer: 'right',
      incorrectAnswers: ['a', 'b', 'c'],
    })),
  )
  saveResult.mockImplementation(saveResultOnServer)
  // An empty object means that the user has no result yet, and the assessment starts at level 1.
  // Undefined would mean a failed request, after which it does not start.
  getLatest.mockImplementation(async () => savedResults.at(-1) ?? {})
  // A copy, so that a result saved later does not also appear in the list that the store already
  // holds.
  getAll.mockImplementation(async () => [...savedResults])
  generateSuggestions.mockReset().mockResolvedValue(true)
  store = createStoreForTest({
    AssessmentStore,
    VocabularyAssessmentStore,
    UserStore: { getters: { getUserId: () => userId.value, isAuthenticated: () => true } },
    LibraryStore: { actions: { reinitState } },
    ManagePopupStore: { actions: { openErrorToaster } },
    ProgressStore: { actions: { retrieveSuggestionsProgress: async () => undefined } },
  })
  await store.dispatch('AssessmentStore/initAssessmentStore', { testType: 'vocabularyAssessment' })
})
// Only the last test uses fake timers, but it must not leave them behind, even when it fails.
afterEach(() => vi.useRealTimers())

test('failing the first level ends the assessment, saves one result and updates the suggested books', async () => {
  await store.dispatch('AssessmentStore/initAssessment')
  await answerQuestions('++++')
  expect(store.getters['AssessmentStore/getQuestionsCountLabel']).toBe('4/10')
  // With the four answers above, this makes 7 correct and 3 incorrect ones out of 10, which is not
  // enough to pass the level.
  await answerQuestions('+++---')
  // The store does not wait for the result to be saved before it goes on, so the test has to poll
  // for it.
  await expect.poll(() => store.getters['AssessmentStore/getAllUserResults']).toHaveLength(1)
  expect(savedResults).toMatchObject([
    { level: 3, bookLevel: 1.87, masteryLevel: 1700, completed: false, completedMandatoryQuestions: true },
  ])
  expect(generateSuggestions).toHaveBeenCalledOnce()
  expect(store.getters['AssessmentStore/getIsLastQuestion']).toBe(true)
  expect(store.getters['AssessmentStore/getCurrentQuestion']).toBeUndefined()
})

test('an assessment starts at the level of the latest result, and only if that result can be loaded', async () => {
  // Undefined stands for a failed request. Starting anyway would put an advanced user back at
  // level 1.
  getLatest.mockResolvedValueOnce(undefined)
  await store.dispatch('AssessmentStore/initAssessment')
  expect(store.getters['AssessmentStore/getCurrentQuestion']).toBeUndefined()
  await store.dispatch('AssessmentStore/finishAssessment', {
    completed: false,
    completedMandatoryQuestions: false,
  })
  expect(saveResult).not.toHaveBeenCalled()

  // 6.37 is rounded down to book level 6, hence the label "6/12". The questions for that level
  // come from corpus level 9.
  getLatest.mockResolvedValue({ bookLevel: 6.37, passedAt: 1 })
  await store.dispatch('AssessmentStore/initAssessment')
  expect(store.getters['AssessmentStore/getAssessmentLevelLabel']).toBe('6/12')
  expect(getQuestions).toHaveBeenLastCalledWith(9, 10)
})

test('the answered question stays until the next questions have loaded', async () => {
  await store.dispatch('AssessmentStore/initAssessment')
  const createQuestions = getQuestions.getMockImplementation()!
  // Two questions per request are too few to continue with, so loading fails until the original
  // mock is back.
  getQuestions.mockImplementation(async (level) => createQuestions(level, 2))
  await answerQuestions('+++')
  const question = store.getters['AssessmentStore/getCurrentQuestion']
  const processing = answerQuestions('+')
  await expect.poll(() => openErrorToaster).toHaveBeenCalledOnce()
  // The fourth answer has been counted, but no new question is displayed yet. This fifth answer
  // must therefore change nothing, and the label stays at "4/10".
  await answerQuestions('-')
  expect(store.getters['AssessmentStore/getCurrentQuestion']).toBe(question)
  expect(store.getters['AssessmentStore/getQuestionsCountLabel']).toBe('4/10')

  getQuestions.mockImplementation(createQuestions)
  OnlineStatusMonitor.setOnline()
  await processing
  expect(store.getters['AssessmentStore/getCurrentQuestion']?.question).toContain('</b> 2.')
})

test('a single failed request for the next questions shows no error', async () => {
  await store.dispatch('AssessmentStore/initAssessment')
  // Only the next request fails. The one after it uses the mock from `beforeEach` again and
  // returns questions of corpus level 2.
  getQuestions.mockResolvedValueOnce(undefined)
  await answerQuestions('++++')
  expect(store.getters['AssessmentStore/getCurrentQuestion']?.question).toContain('</b> 2.')
  expect(openErrorToaster).not.toHaveBeenCalled()
})

test('questions that arrive after the user has left the assessment are ignored', async () => {
  await store.dispatch('AssessmentStore/initAssessment')
  await answerQuestions('+++')
  // Not awaited, so that the assessment is cleared while the fourth answer is still waiting for
  // new questions.
  const processing = answerQuestions('+')
  await store.dispatch('AssessmentStore/clearAssessment')
  await processing
  expect(store.getters['AssessmentStore/getCurrentQuestion']).toBeUndefined()
  expect(store.getters['AssessmentStore/getQuestionsCountLabel']).toBe('0/10')
})

test('a result that could not be sent waits until its user signs in again, and is not sent twice if the server has it', async () => {
  const firstUserId = userId.value
  // The server saves the result, but its response gets lost, so the store has to treat the result
  // as not sent.
  saveResult.mockImplementation(async (result) => {
    await saveResultOnServer(result)
    return false
  })
  await store.dispatch('AssessmentStore/initAssessment')
  await answerQuestions('+++++++---')
  await expect.poll(() => openErrorToaster).toHaveBeenCalledOnce()
  expect(reinitState).not.toHaveBeenCalled()

  await store.dispatch('VocabularyAssessmentStore/loadResults')
  expect(store.getters['VocabularyAssessmentStore/getAllUserResults']).toHaveLength(1)
  // Signing out empties the results in the store, but the waiting one must survive, which is why
  // the store lists its key in `keysToStay`.
  await clearUserData(store)
  expect(store.getters['VocabularyAssessmentStore/getAllUserResults']).toEqual([])
  userId.value = 'another-user'
  saveResult.mockClear()
  await store.dispatch('VocabularyAssessmentStore/fetchAllUserResults')
  expect(saveResult).not.toHaveBeenCalled()

  userId.value = firstUserId
  // The server's latest result is the waiting one, so it counts as delivered without another
  // request. Only then are the suggested books updated, once in the whole test.
  await store.dispatch('VocabularyAssessmentStore/fetchAllUserResults')
  expect(saveResult).not.toHaveBeenCalled()
  expect(savedResults).toHaveLength(1)
  expect(generateSuggestions).toHaveBeenCalledOnce()
})

test('a result that could not be sent is sent later, even if local storage is full', async () => {
  const setItem = vi.spyOn(Storage.prototype, 'setItem').mockImplementation((_key, value) => {
    // There is only enough space for an empty list.
    if (value !== '[]') throw new DOMException('full', 'QuotaExceededError')
  })
  // Without this, a failure here would leave `setItem` throwing in the tests that follow.
  onTestFinished(() => setItem.mockRestore())
  saveResult.mockResolvedValueOnce(false)
  await store.dispatch('AssessmentStore/initAssessment')
  await answerQuestions('----------')
  await expect.poll(() => openErrorToaster).toHaveBeenCalledOnce()
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(savedResults).toHaveLength(1)
})

test.each(['initLatestResult', 'loadResults'] as const)(
  'results that arrive after another user has signed in are ignored by "%s"',
  async (action) => {
    savedResults = [{ bookLevel: 9, passedAt: 1 } as AssessmentResult]
    const loading = store.dispatch(`VocabularyAssessmentStore/${action}`)
    // The request has been made for the first user, but its response is handled only after this
    // line.
    userId.value = 'another-user'
    await loading
    expect(store.getters['VocabularyAssessmentStore/areResultsKnown']).toBe(false)
  },
)

const result = {
  level: 1,
  bookLevel: 1,
  masteryLevel: 0,
  completed: false,
  completedMandatoryQuestions: true,
}

test('the waiting results of a user are neither sent nor lost after another user has signed in', async () => {
  const waitingResults = [1, 2].map((level) => ({ userId: userId.value, result: { ...result, level } }))
  localStorage.setItem('waitingAssessmentResults', JSON.stringify(waitingResults))
  const firstRequest = PromiseUtils.createDeferred<boolean>()
  // Keeps the first result in transit, so that the user and the local storage can change before
  // the server answers.
  saveResult.mockReturnValueOnce(firstRequest.promise)
  const refresh = store.dispatch('AssessmentStore/fetchAllUserResults')
  await expect.poll(() => saveResult).toHaveBeenCalledOnce()
  userId.value = 'another-user'
  // In a browser without locks, another tab can have sent the first result, too.
  const remaining = JSON.stringify(waitingResults.slice(1))
  localStorage.setItem('waitingAssessmentResults', remaining)
  firstRequest.resolve(true)
  await refresh
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(saveResult).toHaveBeenCalledOnce()
  // The list now begins with the second result. Removing the first entry by its position after the
  // late response would lose a result that was never sent.
  expect(localStorage.getItem('waitingAssessmentResults')).toBe(remaining)
})

test('a result is not sent if another user signs in while the server is asked whether it has the result', async () => {
  // `wasSent` marks a result whose delivery is uncertain, so the store asks for the latest result
  // before it sends this one again.
  const waiting = { userId: userId.value, result, wasSent: true }
  localStorage.setItem('waitingAssessmentResults', JSON.stringify([waiting]))
  getLatest.mockImplementationOnce(async () => {
    userId.value = 'another-user'
    return {}
  })
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(saveResult).not.toHaveBeenCalled()
})

test('waiting results from another tab are sent, but not those that it has already sent', async () => {
  const key = 'waitingAssessmentResults'
  const getWaitingResults = (): { result: UnsavedResult }[] => JSON.parse(localStorage.getItem(key) ?? '[]')
  const finishWithoutConnection = async () => {
    saveResult.mockResolvedValueOnce(false)
    await store.dispatch('AssessmentStore/initAssessment')
    await answerQuestions('----------')
    await expect.poll(() => openErrorToaster).toHaveBeenCalled()
    openErrorToaster.mockClear()
    // An assessment stays in progress after a failed level, and `initAssessment` would do nothing
    // the next time.
    await store.dispatch('AssessmentStore/clearAssessment')
  }
  // Valid JSON, but not a list. The store must still be able to add a waiting result.
  localStorage.setItem(key, '{}')
  await finishWithoutConnection()
  const [ownResult] = getWaitingResults().slice(-1)
  const otherResult = { userId: userId.value, result: { ...ownResult?.result, level: 9 } }
  // The null and the entry without a result must be skipped without blocking the two usable
  // entries after them.
  localStorage.setItem(
    key,
    JSON.stringify([null, { userId: userId.value }, ...getWaitingResults(), otherResult]),
  )
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(savedResults.map(({ level }) => level)).toEqual([ownResult?.result.level, 9])

  await finishWithoutConnection()
  // Another tab removes a result once it has sent it. Unlike with full storage, this result had
  // been written, so its absence means that it must not be sent again.
  localStorage.removeItem(key)
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(savedResults).toHaveLength(2)
})

test('the history contains only the results with which an assessment ended', async () => {
  // 12.9 ends an assessment at the highest level and 6.87 by failing. After 7 the user passed and
  // went on, and at 3.2 they left early, so neither belongs in the history.
  const results = [
    { bookLevel: 12.9, completed: true, completedMandatoryQuestions: true },
    { bookLevel: 6.87, completed: false, completedMandatoryQuestions: true },
    { bookLevel: 7, completed: true, completedMandatoryQuestions: true },
    { bookLevel: 3.2, completed: false, completedMandatoryQuestions: false },
  ]
  savedResults = results.map((result, index) => ({
    ...result,
    level: 1,
    masteryLevel: 1000,
    passedAt: index + 1,
  }))
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  const history = store.getters['AssessmentStore/getFinishedLevelsUserResults']
  expect(history?.map(({ bookLevel }) => bookLevel)).toEqual([12.9, 6.87])

  // A failed refresh must keep the four results that are already loaded.
  getAll.mockResolvedValue(undefined)
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(store.getters['AssessmentStore/getAllUserResults']).toHaveLength(4)
})

test('starting the regular refresh of the history twice creates only one timer, and stopping it ends the refresh', async () => {
  vi.useFakeTimers()
  await Promise.all([
    store.dispatch('AssessmentStore/startActualizeAssessmentHistory'),
    store.dispatch('AssessmentStore/startActualizeAssessmentHistory'),
  ])
  // Forgets the immediate refreshes, so that only those of the timer count. A second timer would
  // cause two calls within the 300,000 ms.
  getAll.mockClear()
  await vi.advanceTimersByTimeAsync(300_000)
  expect(getAll).toHaveBeenCalledOnce()

  // Stopping while the first refresh is still loading must also prevent the timer that would be
  // created after it.
  const starting = store.dispatch('AssessmentStore/startActualizeAssessmentHistory')
  await store.dispatch('AssessmentStore/stopActualizeAssessmentHistory')
  await starting
  getAll.mockClear()
  await vi.advanceTimersByTimeAsync(900_000)
  expect(getAll).not.toHaveBeenCalled()
})
