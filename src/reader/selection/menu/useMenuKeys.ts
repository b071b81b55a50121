import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { isInFormField } from '@/core/utilities/isInFormField'

const DICTIONARY_SELECTOR = '.popup-dictionary'

/**
 * Lets the user reach the selection menu with the keyboard. After a selection, no element has the focus, and Tab moves
 * it to the first entry of the menu. From the last entry, Tab leads to the dictionary if it is open. Escape closes the
 * menu.
 */
export function useMenuKeys(menu: Readonly<Ref<HTMLElement | null>>, close: () => void): void {
  const { getters } = useAppStore()

  function handleKeydown(event: KeyboardEvent): void {
    const { key, shiftKey, target, defaultPrevented } = event
    if (defaultPrevented || isInFormField(event)) return
    // If a popup is open, Escape closes that instead.
    if (key === 'Escape' && !getters['ManagePopupStore/isPopupOpened']()) close()
    if (key !== 'Tab' || shiftKey) return
    const entries = [...(menu.value?.querySelectorAll('button') ?? [])]
    const dictionary = document.querySelector<HTMLElement>(DICTIONARY_SELECTOR)
    let next: HTMLElement | null | undefined
    if (target === document.body) next = entries[0]
    else if (target === entries.at(-1)) next = dictionary
    if (!next) return
    event.preventDefault()
    next.focus({ preventScroll: true })
  }

  onMounted(() => document.addEventListener('keydown', handleKeydown))
  onBeforeUnmount(() => document.removeEventListener('keydown', handleKeydown))
}
