import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { ref } from 'vue'
import { AssessmentStore } from '@/assessment/AssessmentStore'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import MyRedingLevel from '@/dashboard/MyRedingLevel.vue'
import { mountForTest } from '@/layouts/mountForTest'

test('a reading level that could not be loaded appears when failed requests are repeated', async () => {
  const result = { bookLevel: 4, passedAt: 1 }
  vi.spyOn(VocabularyAssessmentService, 'getLatestUserResult')
    .mockResolvedValueOnce(undefined)
    .mockResolvedValue(result)
  const loadAll = vi.spyOn(VocabularyAssessmentService, 'getAllUserResults').mockResolvedValue(undefined)
  const retryRound = ref(1)
  const store = createStoreForTest({
    AssessmentStore,
    VocabularyAssessmentStore,
    ContextStore: { getters: { getRetryRound: () => retryRound.value } },
    ProgressStore: {
      getters: { getMinutesPassedInSuggestionSet: () => 0 },
      actions: { retrieveSuggestionsProgress: async () => undefined },
    },
    UserStore: { getters: { isAuthenticated: () => true, getUserId: () => 'ann' } },
  })
  await mountForTest(MyRedingLevel, { store, paths: { assessment: '/assessment/' } })
  await expect.poll(() => loadAll).toHaveBeenCalledOnce()
  retryRound.value += 1
  await expect.element(page.getByText('4', { exact: true })).toBeVisible()
})
