import { expect, test, vi } from 'vitest'
import { nextTick, reactive, watch } from 'vue'
import { createState } from '@/controls/popups/PopupState'

test('calling a setter on a reactive state triggers its watchers', async () => {
  const state = reactive(createState({ contentTitle: 'Before' }))
  const onChange = vi.fn()
  watch(() => state.contentTitle, onChange)
  state.setContentTitle('After').setPrimaryLabel('Ok')
  await nextTick()
  expect(onChange).toHaveBeenCalledOnce()
  expect(state.primaryLabel).toBe('Ok')
})
