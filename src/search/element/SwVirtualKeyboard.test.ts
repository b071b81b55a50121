import { afterEach, expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import SwVirtualKeyboard from '@/search/element/SwVirtualKeyboard.vue'

let unmount = () => {}
afterEach(() => unmount())

test('a key types where the caret stands, and the field hears of it', async () => {
  const field = document.body.appendChild(document.createElement('input'))
  field.id = 'typed'
  const heard: string[] = []
  field.addEventListener('input', () => heard.push(field.value))
  const props = { elementSelector: '#typed', language: 'ar' }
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
  const press = (key: string) => {
    const button = element.querySelector(`[data-skbtn="${key}"]`)
    button?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    button?.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }))
  }
  await expect.poll(() => element.querySelector('[data-skbtn="ل"]')).toBeTruthy()
  press('ل')
  press('ب')
  press('{bksp}')
  expect(heard).toEqual(['قلم', 'قلبم', 'قلم'])
  field.setSelectionRange(0, 3)
  press('{space}')
  expect(field.value).toBe(' ')
})
