import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { protectUnsavedText } from '@/controls/popups/unsavedText'

/** Whether the browser asks the user before it closes the page. */
const doesBrowserAsk = (): boolean => !dispatchEvent(new Event('beforeunload', { cancelable: true }))

test('while an editor has unsaved text, the browser asks the user before it closes the page', () => {
  const editor = effectScope()
  let text = ''
  editor.run(() => protectUnsavedText(() => text !== ''))
  expect(doesBrowserAsk()).toBe(false)
  text = 'Cold'
  expect(doesBrowserAsk()).toBe(true)
  editor.stop()
  expect(doesBrowserAsk()).toBe(false)
})
