import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref, shallowRef } from 'vue'
import AssessmentPlayer from '@/assessment/player/AssessmentPlayer.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

const question = {
  id: '1',
  question: 'An <b>oak</b> grew there.<img src="x" onerror="document.title = \'hit\'">',
  answers: ['<i>a ship</i>', 'a tree', 'a song', 'a town'].map((text) => ({
    text,
    correct: text === 'a tree',
  })),
}

/** In ms. After this time, the answers of a new question are no longer blocked. */
const READING_TIME = 500
/** Whether a popup asks if the user wants to leave the assessment. */
const isConfirmationOpen = ref(false)
const currentQuestion = shallowRef(question)
const processCorrectAnswer = vi.fn(async () => undefined)
const processIncorrectAnswer = vi.fn(async () => undefined)

async function openPlayer() {
  const settings = { timeForAnswer: 30_000, delayBeforeNextQuestion: 1000, isWithTimer: true }
  const store = createStoreForTest({
    AssessmentStore: {
      getters: {
        getAssessmentSettings: () => settings as never,
        getCurrentQuestion: () => currentQuestion.value,
        isAnswerTaken: () => false,
        getAssessmentLevelLabel: () => '7/12',
        getIsLastQuestion: () => false,
      },
      actions: { processCorrectAnswer, processIncorrectAnswer },
    },
    ManagePopupStore: { getters: { isPopupOpened: () => () => isConfirmationOpen.value } },
  })
  const mounted = await mountForTest(AssessmentPlayer, { store })
  await vi.advanceTimersByTimeAsync(READING_TIME)
  const clickAnswer = (index: number) =>
    mounted.element.querySelectorAll<HTMLElement>('.answer')[index]?.click()
  return { ...mounted, clickAnswer }
}

/** Returns the numbers of correct and incorrect answers that have been processed. */
const countAnswers = (): number[] => [
  processCorrectAnswer.mock.calls.length,
  processIncorrectAnswer.mock.calls.length,
]

beforeEach(() => {
  isConfirmationOpen.value = false
  currentQuestion.value = question
  processCorrectAnswer.mockClear()
  processIncorrectAnswer.mockClear()
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

test('the answer that was selected first is submitted after a second, or when the user clicks any answer again', async () => {
  const { clickAnswer, unmount } = await openPlayer()
  clickAnswer(1)
  vi.advanceTimersByTime(300)
  expect(countAnswers()).toEqual([0, 0])
  clickAnswer(3)
  expect(countAnswers()).toEqual([1, 0])
  unmount()
  const second = await openPlayer()
  second.clickAnswer(0)
  vi.advanceTimersByTime(1000)
  expect(countAnswers()).toEqual([1, 1])
})

test('a second click that is too late for its question does not answer the next one', async () => {
  const { clickAnswer } = await openPlayer()
  clickAnswer(1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(countAnswers()).toEqual([1, 0])
  currentQuestion.value = { ...question, id: '2' }
  await vi.advanceTimersByTimeAsync(100)
  clickAnswer(0)
  await vi.advanceTimersByTimeAsync(READING_TIME)
  clickAnswer(1)
  clickAnswer(1)
  expect(countAnswers()).toEqual([2, 0])
})

test('a question that is not answered in time counts as wrong, but the time stops while the user is asked about leaving', async () => {
  const { unmount } = await openPlayer()
  isConfirmationOpen.value = true
  await nextTick()
  vi.advanceTimersByTime(60_000)
  isConfirmationOpen.value = false
  await nextTick()
  vi.advanceTimersByTime(29_000)
  expect(countAnswers()).toEqual([0, 0])
  vi.advanceTimersByTime(1000)
  expect(countAnswers()).toEqual([0, 1])
  unmount()
  const { clickAnswer, unmount: leave } = await openPlayer()
  clickAnswer(1)
  leave()
  vi.advanceTimersByTime(60_000)
  expect(countAnswers()).toEqual([0, 1])
})

test('the time for an answer does not start while the page is hidden', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const { unmount } = await openPlayer()
  vi.advanceTimersByTime(60_000)
  expect(countAnswers()).toEqual([0, 0])
  hidden.mockRestore()
  vi.advanceTimersByTime(30_000)
  expect(countAnswers()).toEqual([0, 1])
  unmount()
})

test('the highlighted word of the question is the label of the answers for screen readers', async () => {
  const { element } = await openPlayer()
  expect(element.querySelector('.answers')?.ariaLabel).toBe('oak')
})

test('scripts in a question are removed, and HTML in an answer is shown as text', async () => {
  const { element } = await openPlayer()
  expect(element.querySelector('.question-text')?.innerHTML).not.toContain('onerror')
  expect(element.querySelector('.answer')?.textContent).toContain('<i>a ship</i>')
  expect(element.querySelectorAll('.level-passed')).toHaveLength(6)
})
