import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, type VNode } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import BaseButton from './BaseButton.vue'

async function mount(render: () => VNode): Promise<void> {
  await mountForTest({ render }, { store: createStoreForTest({}) })
}

test('a click calls the handler once', async () => {
  const onClick = vi.fn()
  await mount(() => h(BaseButton, { onClick }, () => 'Go'))
  await page.getByRole('button').click()
  expect(onClick).toHaveBeenCalledTimes(1)
})

test('a disabled button ignores keys and clicks, and lets the click reach the element below', async () => {
  const onClick = vi.fn()
  const onClickBelow = vi.fn()
  await mount(() =>
    h('div', { style: 'position: relative' }, [
      h('div', { style: 'position: absolute; inset: 0', onClick: onClickBelow }),
      h(BaseButton, { disabled: true, onClick }, () => 'Go'),
    ]),
  )
  const button = document.querySelector('button')!
  expect(button.matches('[custom-disabled="true"][aria-disabled="true"]:not(:disabled)')).toBe(true)
  expect(getComputedStyle(button).opacity).toBe('0.5')

  button.focus()
  await userEvent.keyboard('{Enter} ')
  const { left, top } = button.getBoundingClientRect()
  document.elementFromPoint(left + 5, top + 5)?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(onClick).not.toHaveBeenCalled()
  expect(onClickBelow).toHaveBeenCalledTimes(1)
})
