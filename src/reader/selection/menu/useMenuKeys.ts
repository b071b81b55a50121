import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { isInFormField } from '@/core/utilities/isInFormField'

const DICTIONARY = '.popup-dictionary'

/**
 * Whoever selects words leaves the focus to the page: Tab goes on in their menu, and from its end in the dictionary that
 * has opened by itself. Escape closes the menu.
 */
export function useMenuKeys(menu: Readonly<Ref<HTMLElement | null>>, close: () => void): void {
  const { getters } = useAppStore()

  function follow(event: KeyboardEvent): void {
    const { key, shiftKey, target, defaultPrevented } = event
    if (defaultPrevented || isInFormField(event)) return
    // A popup above the text goes first.
    if (key === 'Escape' && !getters['ManagePopupStore/isPopupOpened']()) close()
    if (key !== 'Tab' || shiftKey) return
    const entries = [...(menu.value?.querySelectorAll('button') ?? [])]
    const dictionary = document.querySelector<HTMLElement>(DICTIONARY)
    const next = target === document.body ? entries[0] : target === entries.at(-1) ? dictionary : null
    if (!next) return
    event.preventDefault()
    next.focus({ preventScroll: true })
  }

  onMounted(() => document.addEventListener('keydown', follow))
  onBeforeUnmount(() => document.removeEventListener('keydown', follow))
}
