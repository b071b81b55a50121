import { userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import PlayButtonPopup from '@/reader/narration/PlayButtonPopup.vue'

test('Escape closes the popup, unless another element has handled the key', async () => {
  const onPopupEvent = vi.fn()
  const store = createStoreForTest({ OpenParameterStore: { mutations: { clearHighlight: () => {} } } })
  await mountForTest(PlayButtonPopup, { store, props: { onPopupEvent } })
  const handleKey = (event: Event): void => event.preventDefault()
  document.body.addEventListener('keydown', handleKey, { once: true })
  await userEvent.keyboard('{Escape}')
  expect(onPopupEvent).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  expect(onPopupEvent).toHaveBeenCalledOnce()
})
