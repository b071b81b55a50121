import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import LanguagePopup from '@/layouts/language/LanguagePopup.vue'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'

const inForce = ref('it')
const changeSystemLanguage = vi.fn(async (_store: unknown, { lang }: { lang: string }) => {
  if (lang === 'fr') throw new Error('No texts')
  inForce.value = lang
})
const openSystemExceptionToaster = vi.fn(async () => undefined)

test('the chosen language is marked; one without texts loses the mark again', async () => {
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        getSystemLanguage: () => inForce.value,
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
  const find = (label: string) =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === label)
  const marked = () =>
    [...document.querySelectorAll('[aria-pressed=true]')].map(({ textContent }) => textContent?.trim())

  await expect.poll(marked).toEqual(['Italiano'])
  find('English')?.click()
  await expect.poll(marked).toEqual(['English'])
  find('Français')?.click()
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  await expect.poll(marked).toEqual(['English'])
  unmount()
})
