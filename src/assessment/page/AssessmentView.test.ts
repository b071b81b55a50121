import { expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import AssessmentView from '@/assessment/page/AssessmentView.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'

const done = async () => undefined

test('a test that was begun right after a sign-in goes on when the results arrive', async () => {
  const reader = reactive({ isLoggedIn: false })
  const reinitState = vi.fn(async () => null)
  const results = PromiseUtils.createDeferred<undefined>()
  const store = createStoreForTest({
    UserStore: { getters: { isLoggedIn: () => reader.isLoggedIn } },
    ContextStore: { getters: { isOnline: () => true } },
    LibraryStore: {
      getters: { isManagePublicationsStateInit: () => () => true },
      actions: { reinitState },
    },
    ProgressStore: { actions: { retrieveSuggestionsProgress: done } },
    VocabularyAssessmentStore: {
      actions: { setCurrentAssessmentState: done, setAssessmentPageHeader: done },
    },
    AssessmentStore: {
      getters: {
        getAllUserResults: () => [],
        getAssessmentLevelLabel: () => '1/12',
        getCurrentQuestion: () => ({ id: 'q', question: 'A <b>lamp</b>', answers: [] }),
      },
      actions: {
        initAssessmentStore: done,
        initLatestResult: done,
        fetchAllUserResults: () => results.promise,
        initAssessment: done,
        clearAssessment: done,
      },
    },
  })
  const { element } = await mountForTest(AssessmentView, { store })
  await expect.poll(() => element.querySelector('.button-row button')).toBeTruthy()
  reader.isLoggedIn = true
  element.querySelector<HTMLElement>('.button-row button')?.click()
  await expect.poll(() => element.textContent).toContain('A lamp')
  results.resolve(undefined)
  await expect.poll(() => reinitState).toHaveBeenCalled()
  await nextTick()
  expect(element.textContent).toContain('A lamp')
})
