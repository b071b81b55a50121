import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AssessmentStore } from '@/assessment/AssessmentStore'
import type { AssessmentResult, UnsavedResult } from '@/assessment/results/AssessmentResult'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { runStoreHooks, type RootStore } from '@/core/store'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

let store: RootStore
let userId: string
let saved: AssessmentResult[]
let questionCount = 0
const openErrorToaster = vi.fn(async () => undefined)
const reinitState = vi.fn(async () => null)

const getQuestions = vi.spyOn(VocabularyAssessmentService, 'getBncTestsByLevel')
const saveResult = vi.spyOn(VocabularyAssessmentService, 'saveAssessmentResult')
const getLatest = vi.spyOn(VocabularyAssessmentService, 'getLatestUserResult')
const getAll = vi.spyOn(VocabularyAssessmentService, 'getAllUserResults')
const generateSuggestions = vi.spyOn(PublicationsRequestService, 'generateSuggestions')

const take = async (result: UnsavedResult): Promise<boolean> => {
  saved.push({ ...result, passedAt: saved.length + 1 })
  return true
}
const { getters } = { getters: () => store.getters }

async function answer(signs: string): Promise<void> {
  for (const sign of signs) {
    await store.dispatch(
      sign === '+' ? 'AssessmentStore/processCorrectAnswer' : 'AssessmentStore/processIncorrectAnswer',
    )
  }
}

beforeEach(async () => {
  userId = `reader-${Math.random()}`
  saved = []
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
  saveResult.mockImplementation(take)
  getLatest.mockImplementation(async () => saved.at(-1) ?? {})
  getAll.mockImplementation(async () => [...saved])
  generateSuggestions.mockReset().mockResolvedValue(true)
  store = createStoreForTest({
    AssessmentStore,
    VocabularyAssessmentStore,
    UserStore: { getters: { getUserId: () => userId } },
    LibraryStore: { actions: { reinitState } },
    ManagePopupStore: { actions: { openErrorToaster } },
    ProgressStore: { actions: { retrieveSuggestionsProgress: async () => undefined } },
  })
  await store.dispatch('AssessmentStore/initAssessmentStore', { testType: 'vocabularyAssessment' })
})
afterEach(() => vi.useRealTimers())

test('a failed first level keeps one result, renews the suggestions and ends the test', async () => {
  await store.dispatch('AssessmentStore/initAssessment')
  await answer('++++')
  expect(getters()['AssessmentStore/getQuestionsCountLabel']).toBe('4/10')
  await answer('+++---')
  await expect.poll(() => getters()['AssessmentStore/getAllUserResults']).toHaveLength(1)
  expect(saved).toMatchObject([
    { level: 3, bookLevel: 1.87, masteryLevel: 1700, completed: false, completedMandatoryQuestions: true },
  ])
  expect(generateSuggestions).toHaveBeenCalledOnce()
  expect(getters()['AssessmentStore/getIsLastQuestion']).toBe(true)
  expect(getters()['AssessmentStore/getCurrentQuestion']).toBeUndefined()
})

test('a test begins at the level of the latest result, and not at all while that is unknown', async () => {
  getLatest.mockResolvedValueOnce(undefined)
  await store.dispatch('AssessmentStore/initAssessment')
  expect(getters()['AssessmentStore/getCurrentQuestion']).toBeUndefined()
  await store.dispatch('AssessmentStore/finishAssessment', {
    completed: false,
    completedMandatoryQuestions: false,
  })
  expect(saveResult).not.toHaveBeenCalled()

  getLatest.mockResolvedValue({ bookLevel: 6.37, passedAt: 1 })
  await store.dispatch('AssessmentStore/initAssessment')
  expect(getters()['AssessmentStore/getAssessmentLevelLabel']).toBe('6/12')
  expect(getQuestions).toHaveBeenLastCalledWith(9, 10)
})

test('without the next questions the answered one stays until they come', async () => {
  await store.dispatch('AssessmentStore/initAssessment')
  const giveQuestions = getQuestions.getMockImplementation()!
  getQuestions.mockImplementation(async (level) => giveQuestions(level, 2))
  await answer('+++')
  const question = getters()['AssessmentStore/getCurrentQuestion']
  const processing = answer('+')
  await expect.poll(() => openErrorToaster).toHaveBeenCalledOnce()
  await answer('-')
  expect(getters()['AssessmentStore/getCurrentQuestion']).toBe(question)
  expect(getters()['AssessmentStore/getQuestionsCountLabel']).toBe('4/10')

  getQuestions.mockImplementation(giveQuestions)
  OnlineStatusMonitor.setOnline()
  await processing
  expect(getters()['AssessmentStore/getCurrentQuestion']?.question).toContain('</b> 2.')
})

test('nobody notices that one request for the next questions was lost', async () => {
  await store.dispatch('AssessmentStore/initAssessment')
  getQuestions.mockResolvedValueOnce(undefined)
  await answer('++++')
  expect(getters()['AssessmentStore/getCurrentQuestion']?.question).toContain('</b> 2.')
  expect(openErrorToaster).not.toHaveBeenCalled()
})

test('a test that was left while its questions were on their way does not come back', async () => {
  await store.dispatch('AssessmentStore/initAssessment')
  await answer('+++')
  const processing = answer('+')
  await store.dispatch('AssessmentStore/clearAssessment')
  await processing
  expect(getters()['AssessmentStore/getCurrentQuestion']).toBeUndefined()
  expect(getters()['AssessmentStore/getQuestionsCountLabel']).toBe('0/10')
})

test('a result that was not taken waits for its own reader, and is sent once though its answer was lost', async () => {
  const reader = userId
  saveResult.mockImplementation(async (result) => {
    await take(result)
    return false
  })
  await store.dispatch('AssessmentStore/initAssessment')
  await answer('+++++++---')
  await expect.poll(() => openErrorToaster).toHaveBeenCalledOnce()
  expect(reinitState).not.toHaveBeenCalled()

  await runStoreHooks(store, 'onSignOut')
  expect(getters()['VocabularyAssessmentStore/getAllUserResults']).toEqual([])
  userId = 'somebody else'
  saveResult.mockClear()
  await store.dispatch('VocabularyAssessmentStore/fetchAllUserResults')
  expect(saveResult).not.toHaveBeenCalled()

  userId = reader
  await store.dispatch('VocabularyAssessmentStore/fetchAllUserResults')
  expect(saveResult).not.toHaveBeenCalled()
  expect(saved).toHaveLength(1)
  expect(generateSuggestions).toHaveBeenCalledOnce()
})

test('what another tab has added is sent too, and what it has sent is not', async () => {
  const key = 'waitingAssessmentResults'
  const readWaiting = (): { result: UnsavedResult }[] => JSON.parse(localStorage.getItem(key) ?? '[]')
  const finish = async () => {
    saveResult.mockResolvedValueOnce(false)
    await store.dispatch('AssessmentStore/initAssessment')
    await answer('----------')
    await expect.poll(() => openErrorToaster).toHaveBeenCalled()
    openErrorToaster.mockClear()
    await store.dispatch('AssessmentStore/clearAssessment')
  }
  localStorage.setItem(key, '{}')
  await finish()
  const [own] = readWaiting().slice(-1)
  const added = { userId, result: { ...own?.result, level: 9 } }
  localStorage.setItem(key, JSON.stringify([null, { userId }, ...readWaiting(), added]))
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(saved.map(({ level }) => level)).toEqual([own?.result.level, 9])

  await finish()
  localStorage.removeItem(key)
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(saved).toHaveLength(2)
})

test('the history lists the results that ended a test', async () => {
  const results = [
    { bookLevel: 12.9, completed: true, completedMandatoryQuestions: true },
    { bookLevel: 6.87, completed: false, completedMandatoryQuestions: true },
    { bookLevel: 7, completed: true, completedMandatoryQuestions: true },
    { bookLevel: 3.2, completed: false, completedMandatoryQuestions: false },
  ]
  saved = results.map((result, index) => ({ ...result, level: 1, masteryLevel: 1000, passedAt: index + 1 }))
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  const listed = getters()['AssessmentStore/getFinishedLevelsUserResults']
  expect(listed?.map(({ bookLevel }) => bookLevel)).toEqual([12.9, 6.87])

  getAll.mockResolvedValue(undefined)
  await store.dispatch('AssessmentStore/fetchAllUserResults')
  expect(getters()['AssessmentStore/getAllUserResults']).toHaveLength(4)
})

test('the history is refreshed by one timer, and by none after a stop', async () => {
  vi.useFakeTimers()
  await Promise.all([
    store.dispatch('AssessmentStore/startActualizeAssessmentHistory'),
    store.dispatch('AssessmentStore/startActualizeAssessmentHistory'),
  ])
  getAll.mockClear()
  await vi.advanceTimersByTimeAsync(300_000)
  expect(getAll).toHaveBeenCalledOnce()

  const starting = store.dispatch('AssessmentStore/startActualizeAssessmentHistory')
  await store.dispatch('AssessmentStore/stopActualizeAssessmentHistory')
  await starting
  getAll.mockClear()
  await vi.advanceTimersByTimeAsync(900_000)
  expect(getAll).not.toHaveBeenCalled()
})
