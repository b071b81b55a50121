import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { UserSegmentationDataStore } from '@/session/aboutUser/UserSegmentationDataStore'

test('what is chosen before the answer of a slow server is there stays', async () => {
  const answer = PromiseUtils.createDeferred()
  const store = createStoreForTest({
    UserSegmentationDataStore,
    UserStore: {
      getters: { getUserSegmentationData: () => ({ roles: ['Parent'], ageRange: [12, 18], language: 'FA' }) },
      actions: { fetchUserSegmentationData: () => answer.promise },
    },
  })
  const loading = store.dispatch('UserSegmentationDataStore/initUserSegmentationData')
  store.commit('UserSegmentationDataStore/setUserRoles', ['Teacher'])
  answer.resolve()
  await loading
  expect(store.getters['UserSegmentationDataStore/getUserSegmentationData']).toEqual({
    roles: ['Teacher'],
    ageRange: [12, 18],
    language: 'fa',
  })
})
