/*
 * Checks the form fields in a real browser, as a user meets them, and the plain functions behind
 * them by direct calls. Component tests go through `mount`, and those that need a two-way binding
 * through `mountField`, whose reactive props stand in for a parent component: typed text comes
 * back as `modelValue`, and a value assigned there flows down to the field. The page follows a
 * change of props only after a render, so expectations on it are awaited or polled.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick, reactive, type Component } from 'vue'
import { VDialog } from 'vuetify/components'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import BaseSelect from './BaseSelect.vue'
import BaseTextarea from './BaseTextarea.vue'
import BaseTextField from './BaseTextField.vue'
import FilterInput from './FilterInput.vue'
import {
  isImageFile,
  validateEmailFormat,
  validateEmailInLowerCase,
  validateNameByPattern,
} from './FormValidation'
import KvBaseTextField from './KvBaseTextField.vue'
import { getTextareaHeight } from './getTextareaHeight'

async function mount(component: Component, props: Record<string, unknown>): Promise<HTMLElement> {
  const { element } = await mountForTest(component, { store: createStoreForTest({}), props })
  return element
}

/** Mounts a field with `v-model`. */
async function mountField(field: Component, attributes: object) {
  // The handler must write to the reactive object, not to the plain one inside, or the field would
  // not render again with the new value.
  const props: { modelValue: string; [name: string]: unknown } = reactive({
    modelValue: '',
    'onUpdate:modelValue': (text: string) => (props.modelValue = text),
    ...attributes,
  })
  const host = await mount(field, props)
  return { props, host, input: page.getByRole('textbox') }
}

test.each([BaseTextField, KvBaseTextField])(
  'a text field keeps the space after a word if it renders again before the user enters the next word',
  async (field) => {
    const { props, input } = await mountField(field, { label: 'City', counter: 20 })
    await userEvent.type(input, 'New ')
    expect(props.modelValue).toBe('New')
    // The model is now "New", without the space. Rendering at this moment would overwrite the
    // input with it if the field were bound to the model directly, and the result would be
    // "NewYork".
    props.label = 'Town'
    await nextTick()
    await userEvent.type(input, 'York')
    expect(props.modelValue).toBe('New York')
    await expect.element(input).toHaveValue('New York')

    // A change from outside differs from the trimmed text, so it must replace what the user has
    // typed.
    props.modelValue = ''
    await expect.element(input).toHaveValue('')
  },
)

test('a text field is connected with its label, and keeps its `name` attribute', async () => {
  const { input } = await mountField(BaseTextField, { label: 'E-mail', name: 'email' })
  await expect.element(page.getByLabelText('E-mail')).toBeVisible()
  await expect.element(input).toHaveAttribute('name', 'email')
})

test('in a popup, the focus returns to a drop-down field after a selection with the keyboard', async () => {
  const select = () => h(BaseSelect, { label: 'City', items: ['Bern', 'Rome'] })
  await mount(() => h(VDialog, { modelValue: true }, select), {})
  const field = page.getByLabelText('City')
  // Tab continues from the place of the last click, so this click makes it reach the field in the
  // popup.
  await userEvent.click(page.getByRole('dialog'))
  await userEvent.keyboard('{Tab}{ArrowDown}')
  // The first arrow key opens the list with the focus on "Bern". The next one moves to "Rome",
  // which Enter selects.
  await expect.poll(() => document.activeElement?.textContent).toBe('Bern')
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await expect.element(page.getByText('Rome').first()).toBeVisible()
  await expect.element(field).toHaveFocus()
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
  // Checked again, because the removal of the list from the page could take the focus away.
  await expect.element(field).toHaveFocus()
})

test('a click outside an open drop-down list closes it and does not activate the element below', async () => {
  const openBook = vi.fn()
  // The link is so high that a click near its lower end, at y = 390, is outside the short list.
  const link = { style: 'display: block; height: 400px', onClick: openBook }
  await mount(() => [h(BaseSelect, { label: 'City', items: ['Bern', 'Rome'] }), h('a', link, 'Book')], {})
  await userEvent.click(page.getByLabelText('City'), { force: true })
  await expect.element(page.getByRole('listbox')).toBeVisible()
  const options = { position: { x: 200, y: 390 } }
  // `force` skips the check that the link itself would receive the click, which fails while the
  // open list blocks the page. The second click does without it, and so also proves that nothing
  // covers the link any more.
  await userEvent.click(page.getByText('Book'), { force: true, ...options })
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
  expect(openBook).not.toHaveBeenCalled()
  await userEvent.click(page.getByText('Book'), options)
  expect(openBook).toHaveBeenCalledOnce()
})

test.each([
  ['abcdefghijklmno', 'abcdefghij'],
  ['abcdefghi jklmno', 'abcdefghi'],
])('a text area with `maxlength` 10 shortens "%s" to "%s"', async (pasted, kept) => {
  const { props, host, input } = await mountField(BaseTextarea, { counter: 10, maxlength: 10 })
  const area = host.querySelector('textarea')!
  // Browsers apply `maxlength` only to what a user enters, not to a value set by a script, so the
  // component has to shorten this text itself. Setting the value fires no event, hence the next
  // line.
  area.value = pasted
  area.dispatchEvent(new InputEvent('input', { bubbles: true }))
  await nextTick()
  expect(props.modelValue).toBe(kept)
  await expect.element(input).toHaveValue(kept)
  const counter = host.querySelector('.textarea-counter')!
  // The counter includes the space at the end: "abcdefghi " has 10 characters, although the model
  // gets only 9.
  expect(counter.textContent).toBe('10 / 10')
  // The model already equals `kept`, so it must be emptied first for the assignment below to count
  // as a change. The counter then shows 9 for the second text.
  props.modelValue = ''
  await expect.poll(() => counter.textContent).toBe('0 / 10')
  props.modelValue = kept
  await expect.poll(() => counter.textContent).toBe(`${kept.length} / 10`)
})

test('the height of a text area grows with its text up to `maxRows`', () => {
  // The limit of 3 rows gives 3 * 28 = 84. Without it, the text decides, but the height never
  // falls below `rows`: 2 * 28 = 56.
  expect(getTextareaHeight(100, { rows: 1, rowHeight: 28 })).toBe(100)
  expect(getTextareaHeight(100, { rows: 1, rowHeight: 28, maxRows: 3 })).toBe(84)
  expect(getTextareaHeight(10, { rows: 2, rowHeight: 28 })).toBe(56)
})

test('FilterInput emits its text only once, after the last key press', async () => {
  const onOnFilter = vi.fn()
  // Vue adds "on" to the name of an event, so this prop listens to `onFilter`.
  await mount(FilterInput, { delay: 300, onOnFilter })
  await userEvent.type(page.getByRole('textbox'), 'fox')
  await expect.poll(() => onOnFilter.mock.calls).toEqual([[{ filterText: 'fox' }]])
})

// The invalid texts are close to the limits: 101 characters instead of 100, or one letter after
// the last dot where two are needed.
test.each([
  [validateNameByPattern, ['Anna-Maria Lund'], ['', "O'Neil", 'Zoë', 'a'.repeat(101)]],
  [validateEmailFormat, ['a.b@c.de', 'A_1@b-c.org'], ['a@b.c', 'a b@c.de', 'a@bcde']],
  [validateEmailInLowerCase, ['a@b.cd'], ['A@b.cd']],
])('the validator %o accepts valid texts and rejects invalid ones', (isValid, valid, invalid) => {
  expect(valid.filter((text) => !isValid(text))).toEqual([])
  expect(invalid.filter(isValid)).toEqual([])
})

test('only files of an image type are accepted as images', () => {
  // "myimage/png" contains "image/", but directly after a letter, which the pattern does not
  // accept.
  const types = ['image/png', 'text/plain', 'image', 'myimage/png']
  expect(types.filter((type) => isImageFile(new Blob([], { type })))).toEqual(['image/png'])
})
