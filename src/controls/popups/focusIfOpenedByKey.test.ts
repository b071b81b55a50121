import { expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { focusIfOpenedByKey } from '@/controls/popups/focusIfOpenedByKey'

test('a menu opened with the keyboard receives the focus, unless the focus is already inside', async () => {
  const menu = '<div class="v-overlay__content"><button>Edit</button><button>Share</button></div>'
  document.body.insertAdjacentHTML('afterbegin', `<div id="page"><button>Menu</button>${menu}</div>`)
  onTestFinished(() => document.getElementById('page')!.remove())
  const firstEntry = document.querySelector<HTMLElement>('.v-overlay__content button')!
  const getFocusedText = () => document.activeElement?.textContent
  await userEvent.keyboard('{Tab}')
  expect(getFocusedText()).toBe('Menu')
  focusIfOpenedByKey(firstEntry)
  expect(getFocusedText()).toBe('Edit')
  await userEvent.keyboard('{Tab}')
  focusIfOpenedByKey(firstEntry)
  expect(getFocusedText()).toBe('Share')
})
