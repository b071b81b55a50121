import { expect, test, vi } from 'vitest'
import { defineComponent, nextTick, ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { onRetryRound } from '@/core/onRetryRound'
import { mountForTest } from '@/layouts/mountForTest'

test('failed requests are repeated in each new round, but not when the device goes offline', async () => {
  const round = ref(1)
  const store = createStoreForTest({ ContextStore: { getters: { getRetryRound: () => round.value } } })
  const repeatRequests = vi.fn()
  const component = defineComponent(() => {
    onRetryRound(repeatRequests)
    return () => null
  })
  await mountForTest(component, { store })
  const callCounts: number[] = []
  for (const next of [1, 2, 0, 3]) {
    round.value = next
    await nextTick()
    callCounts.push(repeatRequests.mock.calls.length)
  }
  expect(callCounts).toEqual([0, 1, 1, 2])
})
