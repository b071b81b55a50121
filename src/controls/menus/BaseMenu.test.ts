import { userEvent } from 'vitest/browser'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import type { Router } from 'vue-router'
import BaseMenu from '@/controls/menus/BaseMenu.vue'
import { getMenuItemBuilder } from '@/controls/menus/MenuItem'
import SectionsMenu from '@/controls/menus/SectionsMenu.vue'
import { pagePopups } from '@/controls/popups/pagePopups'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

const isOpen = ref(true)
let router: Router
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!
const close = (): void => void (isOpen.value = false)
const menuSections = ['Edit', 'Share'].map((label) =>
  getMenuItemBuilder().setId(label).setLabel(label).build(),
)

/** As the popup host draws it: a menu that is closed is gone. */
const Page = defineComponent(
  () => () =>
    isOpen.value
      ? h(
          BaseMenu,
          { modelValue: true, activator: '#opener', 'onUpdate:modelValue': close },
          {
            content: () => [
              h('button', { id: 'entry', onClick: close }, 'Entry'),
              h(SectionsMenu, { menuSections }),
            ],
          },
        )
      : null,
)

beforeEach(async () => {
  isOpen.value = true
  const buttons = '<button id="opener">Menu</button><button id="book" style="margin: 200px">Book</button>'
  document.body.insertAdjacentHTML('afterbegin', `<div id="page">${buttons}</div>`)
  onTestFinished(() => find('#page').remove())
  find('#opener').focus()
  ;({ router } = await mountForTest(Page, { store: createStoreForTest({}) }))
  await expect.poll(() => find('#entry')).not.toBeNull()
})

test('a press beside a menu only closes it', async () => {
  const read = vi.fn()
  find('#book').addEventListener('click', read)
  await userEvent.click(find('#book'), { force: true })
  await expect.poll(() => isOpen.value).toBe(false)
  expect(read).not.toHaveBeenCalled()
})

test.each([
  ['Back', pagePopups.closeLast],
  ['the way to another page', () => router.push('/about')],
])('%s closes a menu', async (_name, leave) => {
  expect(pagePopups.isAnyOpen()).toBe(true)
  await leave()
  await expect.poll(pagePopups.isAnyOpen).toBe(false)
  expect(isOpen.value).toBe(false)
})

test('the focus goes back to the button of a menu whose entry was pressed', async () => {
  await userEvent.click(find('#entry'))
  await expect.poll(() => document.activeElement).toBe(find('#opener'))
})

test('the arrows lead through what can be pressed, and around the ends', async () => {
  await expect.poll(() => document.querySelectorAll('.menu-item')).toHaveLength(2)
  find('#entry').focus()
  const seen: (string | undefined)[] = []
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp']) {
    await userEvent.keyboard(`{${key}}`)
    seen.push(document.activeElement?.textContent?.trim())
  }
  expect(seen).toEqual(['Edit', 'Share', 'Entry', 'Share'])
})
