import { expect, test, vi } from 'vitest'
import AssessmentContainer from '@/assessment/popup/AssessmentContainer.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

const done = async () => undefined
const clearAssessment = vi.fn(done)
const finishAssessment = vi.fn(done)

interface Reader {
  isGuest?: boolean
  isDescribed?: boolean
  results?: number
  isAtTop?: boolean
  mayRetake?: boolean
}

async function open({ isGuest = false, isDescribed = true, results = 0, isAtTop, mayRetake }: Reader) {
  const store = createStoreForTest({
    AssessmentStore: {
      getters: {
        getAllUserResults: () => Array.from({ length: results }, () => ({}) as never),
        getFinishedLevelsUserResults: () => [],
        getHeaderTitle: () => 'Vocabulary assessment',
        isMaxBookLevel: () => Boolean(isAtTop),
        getCurrentQuestion: () => ({ id: 'q', question: 'A lamp', answers: [] }),
        getCurrentTestType: () => undefined,
      },
      actions: {
        initAssessmentStore: done,
        initLatestResult: done,
        fetchAllUserResults: done,
        initAssessment: done,
        clearAssessment,
        finishAssessment,
      },
    },
    ContextStore: { getters: { isOnline: () => true } },
    ProgressStore: {
      getters: {
        getIsAssessmentAvailable: () => Boolean(mayRetake),
        getHoursRemainingBeforeAssessment: () => 2.5,
      },
      actions: { retrieveSuggestionsProgress: () => Promise.reject(new Error('Offline')) },
    },
    UserSegmentationDataStore: { actions: { initUserSegmentationData: done } },
    UserStore: {
      getters: {
        isGuestUser: () => isGuest,
        getUserSegmentationData: () => (isDescribed ? { ageRange: [18, 200], language: 'EN' } : {}) as never,
      },
    },
  })
  const onPopupEvent = vi.fn()
  await mountForTest(AssessmentContainer, { store, props: { onPopupEvent } })
  return onPopupEvent
}

const getText = () => document.querySelector('.assessment-container')?.textContent ?? ''

const press = (name: string): void =>
  [...document.querySelectorAll<HTMLElement>('.assessment-container button')]
    .find(({ textContent, ariaLabel }) => textContent.trim() === name || ariaLabel === name)
    ?.click()

test.each<[string, Reader, string]>([
  ['a guest', { isGuest: true, isDescribed: false }, 'Try our vocabulary'],
  ['who has taken no test', {}, 'Try our vocabulary'],
  ['who has reached the top', { results: 1, isAtTop: true }, 'You reached the maximum level'],
  ['who has read enough', { results: 1, mayRetake: true }, 'Take the test again'],
  ['who has to read on', { results: 1 }, 'You need to read 2:30 h'],
])('%s begins where he may go on, also when his progress does not come', async (_who, reader, text) => {
  await open(reader)
  await expect.poll(getText).toContain(text)
})

test('a test that is closed can be left or gone on with', async () => {
  const onPopupEvent = await open({})
  await expect.poll(getText).toContain('Start test')
  press('Start test')
  await expect.poll(getText).not.toContain('Start test')
  document.querySelector<HTMLElement>('.assessment-container .button-close')?.click()
  await expect.poll(getText).toContain('Test is not completed')
  expect(onPopupEvent).not.toHaveBeenCalled()
  press('Leave the test')
  await expect.poll(() => onPopupEvent).toHaveBeenCalledOnce()
  expect(finishAssessment.mock.lastCall?.[1 as never]).toEqual({
    completed: false,
    completedMandatoryQuestions: false,
  })
})
