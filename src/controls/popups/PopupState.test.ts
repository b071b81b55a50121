import { expect, test, vi } from 'vitest'
import { nextTick, reactive, watch } from 'vue'
import { createState } from '@/controls/popups/PopupState'

test('a setter called on a reactive record changes what the screen follows', async () => {
  const state = reactive(createState({ contentTitle: 'Before' }))
  const follow = vi.fn()
  watch(() => state.contentTitle, follow)
  state.setContentTitle('After').setPrimaryLabel('Ok')
  await nextTick()
  expect(follow).toHaveBeenCalledOnce()
  expect(state.primaryLabel).toBe('Ok')
})
