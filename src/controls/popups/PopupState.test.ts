import { expect, test, vi } from 'vitest'
import { nextTick, reactive, watch } from 'vue'
import { createState } from '@/controls/popups/PopupState'

test('a setter of a reactive popup state triggers its watchers and can be chained', async () => {
  const state = reactive(createState({ contentTitle: 'Before' }))
  const onChange = vi.fn()
  watch(() => state.contentTitle, onChange)
  state.setContentTitle('After').setPrimaryLabel('Ok')
  await nextTick()
  expect(onChange).toHaveBeenCalledOnce()
  expect(state.primaryLabel).toBe('Ok')
})
