/*
 * Mounts a minimal page that calls `usePageHead` with a stubbed store, then reads the real
 * `document` to see what reached `<head>`, `<html>` and `<body>`. The head is rendered
 * asynchronously, so each stage (opening, language change, closing) begins with a poll.
 */
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { usePageHead } from '@/layouts/page/usePageHead'

test('a page has the common head settings and its own ones, and all are removed when it closes', async () => {
  // The getter below reads this ref, so assigning a new value later recomputes the head without
  // mounting the page again.
  const language = ref('en')
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        getBrandClass: () => 'qor-app app-mode-reader',
        getPlatformBodyClassList: () => ['in-app-mode'],
        getPlatformHtmlClassList: () => ['is-mobile'],
        getSystemLanguage: () => language.value,
        getPageCanonicalLinkSetting: () => (path) => ({
          hid: 'canonical',
          rel: 'canonical',
          href: `https://books.example/${path}/`,
        }),
      },
    },
    LibraryStore: { actions: { transformToClientData: async () => undefined } },
  })
  const Page = {
    setup() {
      usePageHead((common) => ({ ...common, title: 'Fox' }))
      return () => null
    },
  }
  const { unmount } = await mountForTest(Page, { store })
  const { documentElement: root, body } = document
  await expect.poll(() => document.title).toBe('Fox')
  // `managepublication-scroll` is in none of the stubs, so it can only come from the common
  // settings. Other classes may be present as well.
  expect([...root.classList]).toEqual(expect.arrayContaining(['is-mobile', 'managepublication-scroll']))
  expect([...body.classList]).toEqual(expect.arrayContaining(['qor-app', 'app-mode-reader', 'in-app-mode']))
  expect(document.querySelector<HTMLLinkElement>('link[rel=canonical]')?.href).toContain('books.example')
  language.value = 'fa'
  await expect.poll(() => [root.lang, body.dir]).toEqual(['fa', 'rtl'])
  unmount()
  await expect.poll(() => root.classList.contains('managepublication-scroll')).toBe(false)
})
