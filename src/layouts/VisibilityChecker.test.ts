import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import VisibilityChecker from '@/layouts/VisibilityChecker.vue'

test('a page that was opened in a tab behind is known as hidden until it is looked at', async () => {
  const heard: boolean[] = []
  const store = createStoreForTest({
    ContextStore: { mutations: { setWebBackgroundMode: (_state, isHidden) => void heard.push(isHidden) } },
  })
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  await mountForTest(VisibilityChecker, { store })
  visibility.mockReturnValue('visible')
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  expect(heard).toEqual([true, false])
  visibility.mockRestore()
})
