/*
 * Mounts the checker with a faked visibilityState and a store whose mutation only collects the
 * values it receives, so that both their number and their order can be checked.
 */
import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import VisibilityChecker from '@/layouts/VisibilityChecker.vue'

test('a page that opens in a background tab counts as hidden until the user switches to the tab', async () => {
  const reportedValues: boolean[] = []
  const store = createStoreForTest({
    ContextStore: {
      mutations: { setWebBackgroundMode: (_state, isHidden) => void reportedValues.push(isHidden) },
    },
  })
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  await mountForTest(VisibilityChecker, { store })
  visibility.mockReturnValue('visible')
  // Changing the mocked value fires no event, so the test sends the one a browser would send.
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  // The first value comes from mounting while hidden, the second from the event.
  expect(reportedValues).toEqual([true, false])
  visibility.mockRestore()
})
