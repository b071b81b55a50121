import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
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
