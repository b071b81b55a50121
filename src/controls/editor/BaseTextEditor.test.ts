import Quill from 'quill'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import BaseTextEditor from '@/controls/editor/BaseTextEditor.vue'
import { completeLink } from '@/controls/editor/completeLink'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

/** The parent keeps what is typed and gives it back, as all callers do. */
async function mountEditor(markup = '', props = {}) {
  const content = ref(markup)
  const onEditorEvent = vi.fn()
  const onInput = vi.fn((typed: string) => void (content.value = typed))
  const parent = () => h(BaseTextEditor, { ...props, content: content.value, onInput, onEditorEvent })
  const { element } = await mountForTest(parent, { store: createStoreForTest({}) })
  const editor = Quill.find(element.querySelector('.ql-container')!) as Quill
  return { element, editor, content, onInput, onEditorEvent }
}

const formatted =
  '<h2>Old</h2><p>One <strong>old house</strong> <span style="color: rgb(230, 0, 0);">red</span></p><p><br></p>' +
  '<ul><li>a &lt; b &amp; c<ul><li>deeper</li></ul></li></ul><ol><li>first</li></ol><p>مرحبا&nbsp; بالعالم</p>'

test('a changed note keeps everything else to the letter, and an emptied one has no text at all', async () => {
  const { editor, content, onInput } = await mountEditor(formatted)
  expect(onInput).not.toHaveBeenCalled()
  editor.insertText(0, 'x', 'user')
  editor.deleteText(0, 1, 'user')
  await expect.poll(() => onInput.mock.calls.length).toBe(2)
  expect(content.value).toBe(formatted)
  editor.deleteText(0, editor.getLength(), 'user')
  expect(content.value).toBe('')
})

test('of a long text the first 5000 characters stay', async () => {
  const { element, editor, content } = await mountEditor()
  editor.insertText(0, 'a'.repeat(6000), 'user')
  await expect.poll(() => element.querySelector('.textarea-counter')?.textContent).toBe('5000 / 5000')
  expect(content.value).toBe(`<p>${'a'.repeat(5000)}</p>`)
})

test('a text that comes from outside replaces the old one, one that comes back leaves the caret', async () => {
  const { editor, content } = await mountEditor('<p>old</p>')
  editor.setSelection(1, 0)
  editor.insertText(0, 'x', 'user')
  await expect.poll(() => editor.getSelection()?.index).toBe(2)
  content.value = '<p>new</p>'
  await expect.poll(() => editor.getText()).toBe('new\n')
})

test('undo ends at the text that was loaded, also when it came late', async () => {
  const { editor, content } = await mountEditor()
  content.value = '<p>A long life</p>'
  await expect.poll(() => editor.getText()).toBe('A long life\n')
  editor.insertText(0, 'x', 'user')
  editor.history.undo()
  editor.history.undo()
  expect(content.value).toBe('<p>A long life</p>')
})

test.each([
  ['telescope.example', 'http://telescope.example'],
  ['mailto:a@b.example', 'mailto:a@b.example'],
  [' HTTPS://a.example ', 'HTTPS://a.example'],
  ['javascript:alert(1)', 'http://javascript:alert(1)'],
])('the link %s', (typed, stored) => {
  expect(completeLink(typed, ['http', 'https', 'mailto', 'tel'])).toBe(stored)
})

test('pictures are refused, and any action name brings both buttons', async () => {
  const { element, content, onEditorEvent } = await mountEditor('<p>a<img src="data:,"></p>', {
    actionNames: ['x'],
  })
  element.querySelector<HTMLElement>('.main-action')?.click()
  expect(onEditorEvent).toHaveBeenLastCalledWith({ type: 'save', content: content.value })
  expect(element.querySelector('.ql-editor img')).toBeNull()
  element.querySelector<HTMLElement>('.secondary-action')?.click()
  expect(onEditorEvent).toHaveBeenLastCalledWith({ type: 'back' })
})
