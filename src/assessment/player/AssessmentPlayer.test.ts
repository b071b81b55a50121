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

/** In ms. A question takes no answer before somebody can have read it. */
const READING_TIME = 500
const isAsking = ref(false)
const shown = shallowRef(question)
const right = vi.fn(async () => undefined)
const wrong = vi.fn(async () => undefined)

async function openPlayer() {
  const settings = { timeForAnswer: 30_000, delayBeforeNextQuestion: 1000, isWithTimer: true }
  const store = createStoreForTest({
    AssessmentStore: {
      getters: {
        getAssessmentSettings: () => settings as never,
        getCurrentQuestion: () => shown.value,
        isAnswerTaken: () => false,
        getAssessmentLevelLabel: () => '7/12',
        getIsLastQuestion: () => false,
      },
      actions: { processCorrectAnswer: right, processIncorrectAnswer: wrong },
    },
    ManagePopupStore: { getters: { isPopupOpened: () => () => isAsking.value } },
  })
  const mounted = await mountForTest(AssessmentPlayer, { store })
  await vi.advanceTimersByTimeAsync(READING_TIME)
  const press = (index: number) => mounted.element.querySelectorAll<HTMLElement>('.answer')[index]?.click()
  return { ...mounted, press }
}

const counts = (): number[] => [right.mock.calls.length, wrong.mock.calls.length]

beforeEach(() => {
  isAsking.value = false
  shown.value = question
  right.mockClear()
  wrong.mockClear()
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

test('the first choice counts, at once with a second press and else after a second', async () => {
  const { press, unmount } = await openPlayer()
  press(1)
  vi.advanceTimersByTime(300)
  expect(counts()).toEqual([0, 0])
  press(3)
  expect(counts()).toEqual([1, 0])
  unmount()
  const second = await openPlayer()
  second.press(0)
  vi.advanceTimersByTime(1000)
  expect(counts()).toEqual([1, 1])
})

test('a second press that comes too late for its question answers no other', async () => {
  const { press } = await openPlayer()
  press(1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(counts()).toEqual([1, 0])
  shown.value = { ...question, id: '2' }
  await vi.advanceTimersByTimeAsync(100)
  press(0)
  await vi.advanceTimersByTimeAsync(READING_TIME)
  press(1)
  press(1)
  expect(counts()).toEqual([2, 0])
})

test('no answer in time is a wrong one; the time of whoever is asked about leaving stands still', async () => {
  const { unmount } = await openPlayer()
  isAsking.value = true
  await nextTick()
  vi.advanceTimersByTime(60_000)
  isAsking.value = false
  await nextTick()
  vi.advanceTimersByTime(29_000)
  expect(counts()).toEqual([0, 0])
  vi.advanceTimersByTime(1000)
  expect(counts()).toEqual([0, 1])
  unmount()
  const { press, unmount: leave } = await openPlayer()
  press(1)
  leave()
  vi.advanceTimersByTime(60_000)
  expect(counts()).toEqual([0, 1])
})

test('the time of a question begins when somebody can see it', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const { unmount } = await openPlayer()
  vi.advanceTimersByTime(60_000)
  expect(counts()).toEqual([0, 0])
  hidden.mockRestore()
  vi.advanceTimersByTime(30_000)
  expect(counts()).toEqual([0, 1])
  unmount()
})

test('the word that is highlighted for the eye names the answers for the ear', async () => {
  const { element } = await openPlayer()
  expect(element.querySelector('.answers')?.ariaLabel).toBe('oak')
})

test('markup in questions does nothing, and in answers it is text', async () => {
  const { element } = await openPlayer()
  expect(element.querySelector('.question-text')?.innerHTML).not.toContain('onerror')
  expect(element.querySelector('.answer')?.textContent).toContain('<i>a ship</i>')
  expect(element.querySelectorAll('.level-passed')).toHaveLength(6)
})
