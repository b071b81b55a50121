/*
 * Mounts the popup with a fake ContextStore that keeps the language in a ref, so a successful
 * change flows back through the getter to the highlighted button. One language always fails to
 * load, which must show a message and leave the highlight where it was.
 */
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import LanguagePopup from '@/layouts/language/LanguagePopup.vue'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'

const currentLanguage = ref('it')
const changeSystemLanguage = vi.fn(async (_store: unknown, { lang }: { lang: string }) => {
  // Throws before the assignment, so the current language stays as it was.
  if (lang === 'fr') throw new Error('No texts')
  currentLanguage.value = lang
})
const openSystemExceptionToaster = vi.fn(async () => undefined)

test('the selected language is highlighted, unless its texts cannot be loaded', async () => {
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        getSystemLanguage: () => currentLanguage.value,
        supportedLanguagesByName: () => [
          { name: 'en', title: 'English' },
          { name: 'fr', title: 'Français' },
          { name: 'it', title: 'Italiano' },
        ],
      },
      actions: { changeSystemLanguage },
    },
    MediaDetectorStore,
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
  })
  const { unmount } = await mountForTest(LanguagePopup, { store })
  // Searches the whole document instead of the mounted element, so it does not matter where the
  // popup is rendered.
  const findButton = (label: string) =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === label)
  const getHighlighted = () =>
    [...document.querySelectorAll('[aria-pressed=true]')].map(({ textContent }) => textContent?.trim())

  await expect.poll(getHighlighted).toEqual(['Italiano'])
  findButton('English')?.click()
  await expect.poll(getHighlighted).toEqual(['English'])
  findButton('Français')?.click()
  // Wait for the message first: English is highlighted already before the click, so the next check
  // alone could pass before the failure has been handled.
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  await expect.poll(getHighlighted).toEqual(['English'])
  unmount()
})
