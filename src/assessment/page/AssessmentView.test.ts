import { expect, test, vi } from 'vitest'
import { nextTick, reactive, ref } from 'vue'
import AssessmentView from '@/assessment/page/AssessmentView.vue'
import { wouldReloadLoseText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'

const done = async () => undefined
const question = { id: 'q', question: 'A <b>lamp</b>', answers: [] }

interface Doubles {
  getCurrentQuestion?: () => typeof question | undefined
  initAssessment?: () => Promise<void>
  fetchAllUserResults?: () => Promise<undefined>
  openErrorToaster?: () => Promise<undefined>
}

async function openView(reader: { isLoggedIn: boolean }, doubles: Doubles) {
  const { getCurrentQuestion = () => question, initAssessment = done, fetchAllUserResults = done } = doubles
  const reinitState = vi.fn(async () => null)
  const store = createStoreForTest({
    UserStore: { getters: { isLoggedIn: () => reader.isLoggedIn } },
    ContextStore: { getters: { isOnline: () => true } },
    LibraryStore: {
      getters: { isManagePublicationsStateInit: () => () => true },
      actions: { reinitState },
    },
    ManagePopupStore: { actions: { openErrorToaster: doubles.openErrorToaster ?? done } },
    ProgressStore: { actions: { retrieveSuggestionsProgress: done } },
    VocabularyAssessmentStore: {
      actions: { setCurrentAssessmentState: done, setAssessmentPageHeader: done },
    },
    AssessmentStore: {
      getters: { getAllUserResults: () => [], getAssessmentLevelLabel: () => '1/12', getCurrentQuestion },
      actions: {
        initAssessmentStore: done,
        initLatestResult: done,
        fetchAllUserResults,
        initAssessment,
        clearAssessment: done,
      },
    },
  })
  const { element } = await mountForTest(AssessmentView, { store })
  return { element, reinitState }
}

test('two presses are one start, and the button shows that the test loads', async () => {
  const questions = PromiseUtils.createDeferred()
  const initAssessment = vi.fn(() => questions.promise)
  const openErrorToaster = vi.fn(done)
  const isReady = ref(false)
  const { element } = await openView(reactive({ isLoggedIn: true }), {
    getCurrentQuestion: () => (isReady.value ? question : undefined),
    initAssessment,
    openErrorToaster,
  })
  const press = () => element.querySelector<HTMLElement>('.button-row button')?.click()
  await expect.poll(() => element.querySelector('.button-row button')).toBeTruthy()
  press()
  await expect.poll(() => element.querySelector('.button-row [role="progressbar"]')).toBeTruthy()
  press()
  isReady.value = true
  questions.resolve()
  await expect.poll(() => element.textContent).toContain('A lamp')
  expect(initAssessment).toHaveBeenCalledOnce()
  expect(openErrorToaster).not.toHaveBeenCalled()
})

test('a test that was begun right after a sign-in goes on when the results arrive', async () => {
  const reader = reactive({ isLoggedIn: false })
  const results = PromiseUtils.createDeferred<undefined>()
  const { element, reinitState } = await openView(reader, { fetchAllUserResults: () => results.promise })
  await expect.poll(() => element.querySelector('.button-row button')).toBeTruthy()
  expect(wouldReloadLoseText()).toBe(false)
  reader.isLoggedIn = true
  element.querySelector<HTMLElement>('.button-row button')?.click()
  await expect.poll(() => element.textContent).toContain('A lamp')
  results.resolve(undefined)
  await expect.poll(() => reinitState).toHaveBeenCalled()
  await nextTick()
  expect(element.textContent).toContain('A lamp')
  // Whoever leaves now is asked.
  expect(wouldReloadLoseText()).toBe(true)
})
