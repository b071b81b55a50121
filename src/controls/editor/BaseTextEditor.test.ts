import Quill from 'quill'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import BaseTextEditor from '@/controls/editor/BaseTextEditor.vue'
import { addMissingProtocol } from '@/controls/editor/addMissingProtocol'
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

test('pasted words take the colour of the text, chosen colours stay', async () => {
  const { element, editor, content } = await mountEditor(formatted)
  const clipboardData = new DataTransfer()
  const pasted = '<p style="background: white"><span style="color: black; font-style: italic">new</span></p>'
  clipboardData.setData('text/html', pasted)
  editor.setSelection(0, 0)
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
  element.querySelector('.ql-editor')?.dispatchEvent(paste)
  await expect.poll(() => content.value).toBe(formatted.replace('Old', '<em>new</em>Old'))
})

/** By the luminance of the colours as they are drawn. */
function measureContrast(...colors: string[]): number {
  const canvas = new OffscreenCanvas(1, 1).getContext('2d')!
  const [dark = 0, light = 0] = colors
    .map((color) => {
      canvas.fillStyle = color
      canvas.fillRect(0, 0, 1, 1)
      const [red = 0, green = 0, blue = 0] = [...canvas.getImageData(0, 0, 1, 1).data].map((part) =>
        part <= 10 ? part / 3294 : ((part / 255 + 0.055) / 1.055) ** 2.4,
      )
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue
    })
    .sort((one, other) => one - other)
  return (light + 0.05) / (dark + 0.05)
}

test.each([
  ['light', '#ffffff'],
  ['sepia', '#f5eddf'],
  ['night', '#212121'],
])('each colour that can be chosen can be read in the %s theme', async (theme, ground) => {
  document.body.classList.add(`${theme}-theme-template`)
  const { element, editor } = await mountEditor()
  const choices = [...element.querySelectorAll<HTMLElement>('.ql-color .ql-picker-item[data-value]')]
  const colors = choices.map(({ dataset }) => dataset.value)
  expect(colors.length).toBeGreaterThan(30)
  for (const color of colors) editor.insertText(0, 'a', { color }, 'user')
  const words = [...element.querySelectorAll('.ql-editor span')]
  const contrasts = words.map((word) => measureContrast(ground, getComputedStyle(word).webkitTextFillColor))
  document.body.className = ''
  expect(words).toHaveLength(colors.length)
  expect(Math.min(...contrasts)).toBeGreaterThanOrEqual(4.5)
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
  expect(addMissingProtocol(typed, ['http', 'https', 'mailto', 'tel'])).toBe(stored)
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
