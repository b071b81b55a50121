import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { leaveWithoutAsking, shouldAskBeforeLeaving } from '@/controls/popups/mayLeavePage'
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
  const otherEditor = effectScope()
  otherEditor.run(() => protectUnsavedText(() => false))
  otherEditor.stop()
  expect(doesBrowserAsk()).toBe(true)
  editor.stop()
  expect(doesBrowserAsk()).toBe(false)
})

test('if the next page could not be opened, the user is asked again before they lose unsaved text', async () => {
  const editor = effectScope()
  editor.run(() => protectUnsavedText(() => true))
  const openPage = () => Promise.reject(new Error('No library set was created'))
  await expect(leaveWithoutAsking(openPage)).rejects.toThrow()
  expect(shouldAskBeforeLeaving()).toBe(true)
  editor.stop()
})
