import { afterEach, beforeEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import type { RootStore } from '@/core/store'
import { mountForTest } from '@/layouts/mountForTest'
import { createCardStoreForTest } from '@/library/cards/createCardStoreForTest'
import { useScrollRestoration } from '@/library/page/useScrollRestoration'

const { documentElement: html } = document
const SCROLL_CLASS = 'managepublication-scroll'

const page = { setup: useScrollRestoration, render: () => null }
let store: RootStore

beforeEach(() => {
  store = createCardStoreForTest()
  document.body.style.height = '5000px'
})
afterEach(() => {
  document.body.style.height = ''
  html.classList.remove(SCROLL_CLASS)
})

/** Opens the page, scrolls down and leaves immediately. As in the application, the class disappears before the page. */
async function scrollAndLeave(): Promise<void> {
  html.classList.add(SCROLL_CLASS)
  const { unmount } = await mountForTest(page, { store })
  await nextTick()
  scrollTo(0, 700)
  await new Promise((resolve) => addEventListener('scroll', resolve, { once: true }))
  html.classList.remove(SCROLL_CLASS)
  unmount()
  scrollTo(0, 0)
}

test('the scroll position is restored when the user returns to the page', async () => {
  await scrollAndLeave()
  html.classList.add(SCROLL_CLASS)
  const { unmount } = await mountForTest(page, { store })
  await expect.poll(() => scrollY).toBe(700)
  unmount()
})

test('the restored position stays the same when content above it changes its height', async () => {
  await scrollAndLeave()
  const [above, below] = [document.createElement('p'), document.createElement('p')]
  below.style.height = '4000px'
  document.body.prepend(above, below)
  html.classList.add(SCROLL_CLASS)
  const { unmount } = await mountForTest(page, { store })
  await expect.poll(() => scrollY).toBe(700)
  above.style.height = '100px'
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  expect(scrollY).toBe(700)
  unmount()
  above.remove()
  below.remove()
})

test('if the root element gets its scroll class late, the scroll position is restored at that time', async () => {
  await scrollAndLeave()
  const { unmount } = await mountForTest(page, { store })
  await nextTick()
  expect(scrollY).toBe(0)
  html.classList.add(SCROLL_CLASS)
  await expect.poll(() => scrollY).toBe(700)
  unmount()
})
