import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { protectUnsavedText } from '@/controls/popups/unsavedText'

/** Whether the browser asks before it leaves the page. */
const isAsked = (): boolean => !dispatchEvent(new Event('beforeunload', { cancelable: true }))

test('a reload is asked about as long as something is typed and not saved', () => {
  const editor = effectScope()
  let text = ''
  editor.run(() => protectUnsavedText(() => text !== ''))
  expect(isAsked()).toBe(false)
  text = 'Cold'
  expect(isAsked()).toBe(true)
  editor.stop()
  expect(isAsked()).toBe(false)
})
