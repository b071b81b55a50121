import { expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { focusIfOpenedByKey } from '@/controls/popups/focusIfOpenedByKey'

test('the keys go into what they have opened, and stay where a quick reader has gone on there', async () => {
  const menu = '<div class="v-overlay__content"><button>Edit</button><button>Share</button></div>'
  document.body.insertAdjacentHTML('afterbegin', `<div id="page"><button>Menu</button>${menu}</div>`)
  onTestFinished(() => document.getElementById('page')!.remove())
  const first = document.querySelector<HTMLElement>('.v-overlay__content button')!
  const read = () => document.activeElement?.textContent
  await userEvent.keyboard('{Tab}')
  expect(read()).toBe('Menu')
  focusIfOpenedByKey(first)
  expect(read()).toBe('Edit')
  await userEvent.keyboard('{Tab}')
  focusIfOpenedByKey(first)
  expect(read()).toBe('Share')
})
