/*
 * Checks how a menu closes and where the focus goes, with a small page that shows the menu while
 * `isOpen` is true. The menu asks to be closed, the page sets `isOpen` to false, and the menu is
 * removed. The tests share `isOpen` and `router`, which are set again before each of them.
 */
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
const close = (): void => {
  isOpen.value = false
}
const menuSections = ['Edit', 'Share'].map((label) =>
  getMenuItemBuilder().setId(label).setLabel(label).build(),
)

/** A page that removes the menu when it closes, as `PopupHost` does with popups. */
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
  // The button exists before the page is mounted, because the menu is open from the start and
  // refers to it by its selector.
  find('#opener').focus()
  ;({ router } = await mountForTest(Page, { store: createStoreForTest({}) }))
  // The content of the menu can appear after mounting, and the tests need its entries.
  await expect.poll(() => find('#entry')).not.toBeNull()
})

test('a click outside a menu closes it and does not activate the element below', async () => {
  const openBook = vi.fn()
  find('#book').addEventListener('click', openBook)
  // `force` lets the click go ahead although the open menu keeps it from reaching the button.
  await userEvent.click(find('#book'), { force: true })
  await expect.poll(() => isOpen.value).toBe(false)
  expect(openBook).not.toHaveBeenCalled()
})

test.each([
  ['going back', pagePopups.closeLast],
  ['opening another page', () => router.push('/about')],
])('%s closes a menu', async (_title, navigate) => {
  // Makes sure that the menu was registered as a popup, or the check after navigating would prove
  // nothing.
  expect(pagePopups.isAnyOpen()).toBe(true)
  await navigate()
  await expect.poll(pagePopups.isAnyOpen).toBe(false)
  expect(isOpen.value).toBe(false)
})

test("after a click on a menu item, the focus returns to the menu's button", async () => {
  await userEvent.click(find('#entry'))
  // The clicked entry disappears together with the menu, so the focus needs a new place.
  await expect.poll(() => document.activeElement).toBe(find('#opener'))
})

test('the arrow keys move the focus through the items of a menu, and from the last item to the first', async () => {
  // Only the items of `SectionsMenu` have this class. The plain button "Entry" is not counted
  // here, but the arrow keys reach it as well.
  await expect.poll(() => document.querySelectorAll('.menu-item')).toHaveLength(2)
  find('#entry').focus()
  const focused: (string | undefined)[] = []
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp']) {
    await userEvent.keyboard(`{${key}}`)
    focused.push(document.activeElement?.textContent?.trim())
  }
  // From "Entry", the third key press passes the end and returns to it. Moving up from there leads
  // to the last item, "Share".
  expect(focused).toEqual(['Edit', 'Share', 'Entry', 'Share'])
})
