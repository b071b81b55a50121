import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { createResponseForTest } from '@/data/createResponseForTest'
import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'
import { SubscriptionStore } from '@/session/subscriptions/SubscriptionStore'

test('the preferences that a guest brings to an account do not switch off any of its emails', async () => {
  const request = vi.spyOn(RestClient, 'restRequest').mockResolvedValue(createResponseForTest({}))
  const store = createStoreForTest({ SubscriptionStore })
  await store.dispatch('SubscriptionStore/addEmail', 'rat@river.example')
  await store.dispatch('SubscriptionStore/changeNewsNotify', true)
  store.commit('SubscriptionStore/setUserId', 'mole')
  await store.dispatch('SubscriptionStore/updateSubscribe', { type: 'saveState', data: null })
  expect(request.mock.lastCall?.[3]).toEqual({
    userId: 'mole',
    updateRequest: {
      teacherEmailsUpdatesActions: [{ email: 'rat@river.example', action: 'add', reportType: 'weekly' }],
      newsNotify: true,
      newsNotifyReportType: 'weekly',
    },
  })
})

test("a user does not see the previous user's email preferences, even if they arrive late", async () => {
  const response = PromiseUtils.createDeferred<HttpResponse<unknown>>()
  vi.spyOn(RestClient, 'restRequest').mockReturnValue(response.promise as Promise<HttpResponse<never>>)
  const userId = ref('mole')
  const store = createStoreForTest({
    SubscriptionStore,
    UserStore: { getters: { isAuthenticated: () => true, getUserId: () => userId.value } },
  })
  const loading = Promise.all([
    store.dispatch('SubscriptionStore/fillStore', 'mole'),
    store.dispatch('SubscriptionStore/fetchEmailPreferencesLink'),
  ])
  userId.value = 'rat'
  const url = 'https://mail.example/mole'
  response.resolve(createResponseForTest({ teacherSubscribe: [{ email: 'otter@river.example' }], url }))
  await loading
  expect(store.getters['SubscriptionStore/getUserSubscriptionView'].emailList).toEqual([])
  expect(store.getters['SubscriptionStore/getUnsubscribePageUrl']).toBe('')
})

test('the recipients of reports are shown if the server sends null for the other preferences', async () => {
  const teacherSubscribe = [{ email: 'otter@river.example', reportType: 'weekly' }]
  const preferences = { teacherSubscribe, selfSubscribe: null, newsSubscribe: null }
  vi.spyOn(RestClient, 'restRequest').mockResolvedValue(createResponseForTest(preferences))
  const store = createStoreForTest({
    SubscriptionStore,
    UserStore: { getters: { isAuthenticated: () => true, getUserId: () => 'mole' } },
  })
  await store.dispatch('SubscriptionStore/fillStore', 'mole')
  expect(store.getters['SubscriptionStore/getUserSubscriptionView'].emailList).toEqual(teacherSubscribe)
})
