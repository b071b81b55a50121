import { afterEach, expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import SwVirtualKeyboard from '@/search/element/SwVirtualKeyboard.vue'

let unmount = () => {}
afterEach(() => unmount())

test('a key inserts a letter at the caret and sends an input event to the field', async () => {
  const field = document.body.appendChild(document.createElement('input'))
  field.id = 'search'
  const inputValues: string[] = []
  field.addEventListener('input', () => inputValues.push(field.value))
  const props = { elementSelector: '#search', language: 'ar' }
  const { element, ...mounted } = await mountForTest(SwVirtualKeyboard, {
    store: createStoreForTest({}),
    props,
  })
  unmount = () => {
    mounted.unmount()
    field.remove()
  }
  field.value = 'قم'
  field.setSelectionRange(1, 1)
  const pressKey = (key: string) => {
    const button = element.querySelector(`[data-skbtn="${key}"]`)
    button?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    button?.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }))
  }
  await expect.poll(() => element.querySelector('[data-skbtn="ل"]')).toBeTruthy()
  pressKey('ل')
  pressKey('ب')
  pressKey('{bksp}')
  expect(inputValues).toEqual(['قلم', 'قلبم', 'قلم'])
  field.setSelectionRange(0, 3)
  pressKey('{space}')
  expect(field.value).toBe(' ')
})
