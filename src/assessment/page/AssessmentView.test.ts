/*
 * Mounts the assessment page with a store whose getters and actions are replaced, and clicks
 * through it like a user. The tests control timing with deferred promises and reactive values:
 * they hold a request open, act in the meantime, then let it finish and check what the page shows.
 * Since the page updates asynchronously, most checks poll.
 */
import { expect, test, vi } from 'vitest'
import { nextTick, reactive, ref } from 'vue'
import AssessmentView from '@/assessment/page/AssessmentView.vue'
import { wouldReloadLoseText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'

const doNothing = async () => undefined
const question = { id: 'q', question: 'A <b>lamp</b>', answers: [] }

/** Replacements for getters and actions of the store. */
interface StoreMocks {
  getCurrentQuestion?: () => typeof question | undefined
  initAssessment?: () => Promise<void>
  fetchAllUserResults?: () => Promise<undefined>
  openErrorToaster?: () => Promise<undefined>
}

/**
 * The getter reads `user.isLoggedIn` at each evaluation, so a test that passes a reactive object
 * can sign the user in after mounting. `reinitState` is returned so that a test can wait for its
 * call.
 */
async function openView(user: { isLoggedIn: boolean }, mocks: StoreMocks) {
  const {
    getCurrentQuestion = () => question,
    initAssessment = doNothing,
    fetchAllUserResults = doNothing,
  } = mocks
  const reinitState = vi.fn(async () => null)
  const store = createStoreForTest({
    UserStore: { getters: { isLoggedIn: () => user.isLoggedIn } },
    ContextStore: { getters: { isOnline: () => true } },
    LibraryStore: {
      getters: { isManagePublicationsStateInit: () => () => true },
      actions: { reinitState },
    },
    ManagePopupStore: { actions: { openErrorToaster: mocks.openErrorToaster ?? doNothing } },
    ProgressStore: { actions: { retrieveSuggestionsProgress: doNothing } },
    VocabularyAssessmentStore: {
      actions: { setCurrentAssessmentState: doNothing, setAssessmentPageHeader: doNothing },
    },
    AssessmentStore: {
      getters: { getAllUserResults: () => [], getAssessmentLevelLabel: () => '1/12', getCurrentQuestion },
      actions: {
        initAssessmentStore: doNothing,
        initLatestResult: doNothing,
        fetchAllUserResults,
        initAssessment,
        clearAssessment: doNothing,
      },
    },
  })
  const { element } = await mountForTest(AssessmentView, { store })
  return { element, reinitState }
}

test('two clicks start the assessment only once, and the button shows that it is loading', async () => {
  // Keeps `initAssessment` pending until the test resolves it, which leaves time for a second
  // click.
  const questions = PromiseUtils.createDeferred()
  const initAssessment = vi.fn(() => questions.promise)
  const openErrorToaster = vi.fn(doNothing)
  const isReady = ref(false)
  const { element } = await openView(reactive({ isLoggedIn: true }), {
    getCurrentQuestion: () => (isReady.value ? question : undefined),
    initAssessment,
    openErrorToaster,
  })
  // The optional call ignores a missing button, so the tests first poll until it exists. Otherwise
  // a click could be lost unnoticed.
  const clickStart = () => element.querySelector<HTMLElement>('.button-row button')?.click()
  await expect.poll(() => element.querySelector('.button-row button')).toBeTruthy()
  clickStart()
  // Waiting for the progress bar ensures that the second click comes while the first is still
  // being handled.
  await expect.poll(() => element.querySelector('.button-row [role="progressbar"]')).toBeTruthy()
  clickStart()
  // The question must be available before the promise resolves, so that the store can supply it as
  // soon as the loading ends.
  isReady.value = true
  questions.resolve()
  await expect.poll(() => element.textContent).toContain('A lamp')
  expect(initAssessment).toHaveBeenCalledOnce()
  expect(openErrorToaster).not.toHaveBeenCalled()
})

test('an assessment that was started right after a sign-in continues when the earlier results arrive', async () => {
  const user = reactive({ isLoggedIn: false })
  // Stays unresolved past the sign-in and the start, so the earlier results arrive only when the
  // question is already displayed.
  const results = PromiseUtils.createDeferred<undefined>()
  const { element, reinitState } = await openView(user, { fetchAllUserResults: () => results.promise })
  await expect.poll(() => element.querySelector('.button-row button')).toBeTruthy()
  expect(wouldReloadLoseText()).toBe(false)
  user.isLoggedIn = true
  element.querySelector<HTMLElement>('.button-row button')?.click()
  await expect.poll(() => element.textContent).toContain('A lamp')
  results.resolve(undefined)
  await expect.poll(() => reinitState).toHaveBeenCalled()
  // Lets Vue apply pending updates after `reinitState` was called. Without this, the next check
  // could pass on the old screen just before another one replaced it.
  await nextTick()
  expect(element.textContent).toContain('A lamp')
  // During the assessment, the browser asks the user before it leaves the page.
  expect(wouldReloadLoseText()).toBe(true)
})
