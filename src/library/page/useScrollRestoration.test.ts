import { afterEach, beforeEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import type { RootStore } from '@/core/store'
import { mountForTest } from '@/layouts/mountForTest'
import { createCardStoreForTest } from '@/library/cards/createCardStoreForTest'
import { useScrollRestoration } from '@/library/page/useScrollRestoration'

const { documentElement: html } = document
const SCROLLED = 'managepublication-scroll'

const page = { setup: useScrollRestoration, render: () => null }
let store: RootStore

beforeEach(() => {
  store = createCardStoreForTest()
  document.body.style.height = '5000px'
})
afterEach(() => {
  document.body.style.height = ''
  html.classList.remove(SCROLLED)
})

/** Reads down and leaves at once; the head of the document goes first. */
async function visit(): Promise<void> {
  html.classList.add(SCROLLED)
  const { unmount } = await mountForTest(page, { store })
  await nextTick()
  scrollTo(0, 700)
  await new Promise((resolve) => addEventListener('scroll', resolve, { once: true }))
  html.classList.remove(SCROLLED)
  unmount()
  scrollTo(0, 0)
}

test('who comes back is at the same place', async () => {
  await visit()
  html.classList.add(SCROLLED)
  const { unmount } = await mountForTest(page, { store })
  await expect.poll(() => scrollY).toBe(700)
  unmount()
})

test('rows that find their height only now do not move the place', async () => {
  await visit()
  const [above, below] = [document.createElement('p'), document.createElement('p')]
  below.style.height = '4000px'
  document.body.prepend(above, below)
  html.classList.add(SCROLLED)
  const { unmount } = await mountForTest(page, { store })
  await expect.poll(() => scrollY).toBe(700)
  above.style.height = '100px'
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  expect(scrollY).toBe(700)
  unmount()
  above.remove()
  below.remove()
})

test('the place waits for a page whose head comes late', async () => {
  await visit()
  const { unmount } = await mountForTest(page, { store })
  await nextTick()
  expect(scrollY).toBe(0)
  html.classList.add(SCROLLED)
  await expect.poll(() => scrollY).toBe(700)
  unmount()
})
