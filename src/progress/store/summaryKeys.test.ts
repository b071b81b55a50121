import { expect, test, vi } from 'vitest'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { RequestService } from '@/data/RequestService'
import { ProgressStore } from '@/progress/ProgressStore'

test('who has never taken the vocabulary test is asked about once, not with each document', async () => {
  const getAll = vi.spyOn(VocabularyAssessmentService, 'getAllUserResults').mockResolvedValue([])
  vi.spyOn(RequestService, 'request').mockResolvedValue({ ok: true, status: 200, statusText: '', data: {} })
  const store = createStoreForTest({
    ProgressStore,
    VocabularyAssessmentStore,
    LibraryStore: { getters: { getSuggestedBooks: () => [] } },
    UserStore: { getters: { getUserId: () => 'reader' } },
  })
  await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
  await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
  expect(getAll).toHaveBeenCalledOnce()
})
