import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { useAppStore } from '@/core/readerStore'

const TEXT_FIELD = 'input, textarea, [contenteditable]'

/** Words are chosen with a pointer, which leaves the focus to the page: Tab goes on in their menu, Escape closes it. */
export function useMenuKeys(menu: Readonly<Ref<HTMLElement | null>>, close: () => void): void {
  const { getters } = useAppStore()

  function follow(event: KeyboardEvent): void {
    const { key, shiftKey, target, defaultPrevented } = event
    if (defaultPrevented || !(target instanceof Element) || target.closest(TEXT_FIELD)) return
    // A popup above the text goes first.
    if (key === 'Escape' && !getters['ManagePopupStore/isPopupOpened']()) close()
    if (key !== 'Tab' || shiftKey || target !== document.body) return
    event.preventDefault()
    menu.value?.querySelector('button')?.focus({ preventScroll: true })
  }

  onMounted(() => document.addEventListener('keydown', follow))
  onBeforeUnmount(() => document.removeEventListener('keydown', follow))
}
