import Quill from 'quill'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import BaseTextEditor from '@/controls/editor/BaseTextEditor.vue'
import { addMissingProtocol } from '@/controls/editor/addMissingProtocol'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

/** Mounts the editor in a parent that passes each emitted text back as `content`, as all callers do. */
async function mountEditor(markup = '', props = {}) {
  const content = ref(markup)
  const onEditorEvent = vi.fn()
  const onInput = vi.fn((entered: string) => void (content.value = entered))
  const parent = () => h(BaseTextEditor, { ...props, content: content.value, onInput, onEditorEvent })
  const { element } = await mountForTest(parent, { store: createStoreForTest({}) })
  const editor = Quill.find(element.querySelector('.ql-container')!) as Quill
  return { element, editor, content, onInput, onEditorEvent }
}

const formattedText =
  '<h2>Old</h2><p>One <strong>old house</strong> <span style="color: rgb(230, 0, 0);">red</span></p><p><br></p>' +
  '<ul><li>a &lt; b &amp; c<ul><li>deeper</li></ul></li></ul><ol><li>first</li></ol><p>مرحبا&nbsp; بالعالم</p>'

test('editing a note leaves the rest of its markup unchanged, and clearing it emits an empty string', async () => {
  const { editor, content, onInput } = await mountEditor(formattedText)
  expect(onInput).not.toHaveBeenCalled()
  editor.insertText(0, 'x', 'user')
  editor.deleteText(0, 1, 'user')
  await expect.poll(() => onInput.mock.calls.length).toBe(2)
  expect(content.value).toBe(formattedText)
  editor.deleteText(0, editor.getLength(), 'user')
  expect(content.value).toBe('')
})

test('pasted text loses its colour, and the existing text keeps its own', async () => {
  const { element, editor, content } = await mountEditor(formattedText)
  const clipboardData = new DataTransfer()
  const pasted = '<p style="background: white"><span style="color: black; font-style: italic">new</span></p>'
  clipboardData.setData('text/html', pasted)
  editor.setSelection(0, 0)
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
  element.querySelector('.ql-editor')?.dispatchEvent(paste)
  await expect.poll(() => content.value).toBe(formattedText.replace('Old', '<em>new</em>Old'))
})

/** Returns the contrast ratio of two CSS colours, as defined in WCAG. */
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
])('all text colours have sufficient contrast in the %s theme', async (theme, background) => {
  document.body.classList.add(`${theme}-theme-template`)
  const { element, editor } = await mountEditor()
  const choices = [...element.querySelectorAll<HTMLElement>('.ql-color .ql-picker-item[data-value]')]
  const colors = choices.map(({ dataset }) => dataset.value)
  expect(colors.length).toBeGreaterThan(30)
  for (const color of colors) editor.insertText(0, 'a', { color }, 'user')
  const words = [...element.querySelectorAll('.ql-editor span')]
  const contrasts = words.map((word) =>
    measureContrast(background, getComputedStyle(word).webkitTextFillColor),
  )
  document.body.className = ''
  expect(words).toHaveLength(colors.length)
  expect(Math.min(...contrasts)).toBeGreaterThanOrEqual(4.5)
})

test('text after the first 5000 characters is removed', async () => {
  const { element, editor, content } = await mountEditor()
  editor.insertText(0, 'a'.repeat(6000), 'user')
  await expect.poll(() => element.querySelector('.textarea-counter')?.textContent).toBe('5000 / 5000')
  expect(content.value).toBe(`<p>${'a'.repeat(5000)}</p>`)
})

test.each([
  [4990, 10],
  [5000, 0],
  [5100, 0],
])(
  'if 20 characters are inserted into a text of %i characters, %i of them are kept, and the old text stays complete',
  async (length, count) => {
    const { editor, content } = await mountEditor(`<p>${'b'.repeat(length)}</p>`)
    editor.insertText(1, 'a'.repeat(20), 'user')
    await expect.poll(() => editor.getLength()).toBe(length + count + 1)
    expect(content.value).toBe(`<p>b${'a'.repeat(count)}${'b'.repeat(length - 1)}</p>`)
  },
)

test('setting `content` replaces the text, but keeps the caret if the editor itself has just emitted this text', async () => {
  const { editor, content } = await mountEditor('<p>old</p>')
  editor.setSelection(1, 0)
  editor.insertText(0, 'x', 'user')
  await expect.poll(() => editor.getSelection()?.index).toBe(2)
  content.value = '<p>new</p>'
  await expect.poll(() => editor.getText()).toBe('new\n')
})

test('undo does not remove the loaded text, even if it was loaded after the editor had opened', async () => {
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
])('the link "%s" is saved as "%s"', (entered, saved) => {
  expect(addMissingProtocol(entered, ['http', 'https', 'mailto', 'tel'])).toBe(saved)
})

test('images are removed from a text', async () => {
  const { element } = await mountEditor('<p>a<img src="data:,"></p>')
  expect(element.querySelector('.ql-editor')?.textContent).toBe('a')
  expect(element.querySelector('.ql-editor img')).toBeNull()
})

test('with `actionNames`, there are buttons that save the text or cancel the editing', async () => {
  const { element, content, onEditorEvent } = await mountEditor('<p>a</p>', { actionNames: ['x'] })
  element.querySelector<HTMLElement>('.main-action')?.click()
  expect(onEditorEvent).toHaveBeenLastCalledWith({ type: 'save', content: content.value })
  element.querySelector<HTMLElement>('.secondary-action')?.click()
  expect(onEditorEvent).toHaveBeenLastCalledWith({ type: 'back' })
})
