import { onBeforeUnmount, onMounted } from 'vue'
import { isInFormField } from '@/core/utilities/isInFormField'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'

type HotkeyEvent = typeof BookScrollEvents.COPY_EVENT | typeof BookScrollEvents.SPACE_PRESSED_EVENT

function findHotkey({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): HotkeyEvent | undefined {
  if (altKey) return undefined
  if (key === ' ' && !ctrlKey && !metaKey) return BookScrollEvents.SPACE_PRESSED_EVENT
  return key.toLowerCase() === 'c' && ctrlKey !== metaKey && !shiftKey
    ? BookScrollEvents.COPY_EVENT
    : undefined
}

/** A button is pressed by the space key. */
const isOnButton = ({ target }: Event): boolean =>
  target instanceof Element && target.closest('button') !== null

/** The text takes no focus, so its keys arrive at the page. */
export function useTextHotkeys(onHotkey: (type: HotkeyEvent, event: KeyboardEvent) => void): void {
  function onKeydown(event: KeyboardEvent): void {
    const type = isInFormField(event) || isOnButton(event) ? undefined : findHotkey(event)
    if (!type) return
    event.stopPropagation()
    onHotkey(type, event)
  }
  onMounted(() => document.addEventListener('keydown', onKeydown))
  onBeforeUnmount(() => document.removeEventListener('keydown', onKeydown))
}
