import { expect, test, vi } from 'vitest'
import AssessmentContainer from '@/assessment/popup/AssessmentContainer.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

const doNothing = async () => undefined
const clearAssessment = vi.fn(doNothing)
const finishAssessment = vi.fn(doNothing)

interface User {
  isGuest?: boolean
  /** Whether the user has entered their age and language. */
  hasUserData?: boolean
  resultCount?: number
  isAtMaxLevel?: boolean
  canRetake?: boolean
}

async function openPopup({
  isGuest = false,
  hasUserData = true,
  resultCount = 0,
  isAtMaxLevel,
  canRetake,
}: User) {
  const store = createStoreForTest({
    AssessmentStore: {
      getters: {
        getAllUserResults: () => Array.from({ length: resultCount }, () => ({}) as never),
        getFinishedLevelsUserResults: () => [],
        getHeaderTitle: () => 'Vocabulary assessment',
        isMaxBookLevel: () => Boolean(isAtMaxLevel),
        getCurrentQuestion: () => ({ id: 'q', question: 'A lamp', answers: [] }),
        getCurrentTestType: () => undefined,
      },
      actions: {
        initAssessmentStore: doNothing,
        initLatestResult: doNothing,
        fetchAllUserResults: doNothing,
        initAssessment: doNothing,
        clearAssessment,
        finishAssessment,
      },
    },
    ContextStore: { getters: { isOnline: () => true } },
    ProgressStore: {
      getters: {
        getIsAssessmentAvailable: () => Boolean(canRetake),
        getHoursRemainingBeforeAssessment: () => 2.5,
      },
      actions: { retrieveSuggestionsProgress: () => Promise.reject(new Error('Offline')) },
    },
    UserSegmentationDataStore: { actions: { initUserSegmentationData: async () => true } },
    UserStore: {
      getters: {
        isGuestUser: () => isGuest,
        getUserSegmentationData: () => (hasUserData ? { ageRange: [18, 200], language: 'EN' } : {}) as never,
      },
    },
  })
  const onPopupEvent = vi.fn()
  await mountForTest(AssessmentContainer, { store, props: { onPopupEvent } })
  return onPopupEvent
}

const getPopupText = () => document.querySelector('.assessment-container')?.textContent ?? ''

const clickButton = (name: string): void =>
  [...document.querySelectorAll<HTMLElement>('.assessment-container button')]
    .find(({ textContent, ariaLabel }) => textContent.trim() === name || ariaLabel === name)
    ?.click()

test.each<[string, string, User]>([
  ['a guest', 'Try our vocabulary', { isGuest: true, hasUserData: false }],
  ['a user without results', 'Try our vocabulary', {}],
  ['a user at the highest level', 'You reached the maximum level', { resultCount: 1, isAtMaxLevel: true }],
  [
    'a user who has read enough since the last assessment',
    'Take the test again',
    { resultCount: 1, canRetake: true },
  ],
  ['a user who has to read more before the next assessment', 'You need to read 2:30 h', { resultCount: 1 }],
])('%s first sees "%s", even if their reading progress cannot be loaded', async (_title, text, user) => {
  await openPopup(user)
  await expect.poll(getPopupText).toContain(text)
})

test('closing the popup during an assessment asks the user to confirm that they want to leave it', async () => {
  const onPopupEvent = await openPopup({})
  await expect.poll(getPopupText).toContain('Start test')
  clickButton('Start test')
  await expect.poll(getPopupText).not.toContain('Start test')
  document.querySelector<HTMLElement>('.assessment-container .button-close')?.click()
  await expect.poll(getPopupText).toContain('Test is not completed')
  expect(onPopupEvent).not.toHaveBeenCalled()
  clickButton('Leave the test')
  await expect.poll(() => onPopupEvent).toHaveBeenCalledOnce()
  expect(finishAssessment.mock.lastCall?.[1 as never]).toEqual({
    completed: false,
    completedMandatoryQuestions: false,
  })
})
