import { onBeforeUnmount, onMounted } from 'vue'
import { isInFormField } from '@/core/utilities/isInFormField'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'

type HotkeyEvent = typeof BookScrollEvents.COPY_EVENT | typeof BookScrollEvents.SPACE_PRESSED_EVENT

function findHotkeyEvent({
  key,
  altKey,
  ctrlKey,
  metaKey,
  shiftKey,
}: KeyboardEvent): HotkeyEvent | undefined {
  if (altKey) return undefined
  if (key === ' ' && !ctrlKey && !metaKey) return BookScrollEvents.SPACE_PRESSED_EVENT
  return key.toLowerCase() === 'c' && ctrlKey !== metaKey && !shiftKey
    ? BookScrollEvents.COPY_EVENT
    : undefined
}

/** On a focused button, the space key is a click, so it must not also start the narration. */
const isOnButton = ({ target }: Event): boolean =>
  target instanceof Element && target.closest('button') !== null

/**
 * Calls `onHotkey` for the space key and for Ctrl+C or Cmd+C. Listens to the whole document, because the text cannot
 * have the focus.
 */
export function useTextHotkeys(onHotkey: (type: HotkeyEvent, event: KeyboardEvent) => void): void {
  function onKeydown(event: KeyboardEvent): void {
    const type = isInFormField(event) || isOnButton(event) ? undefined : findHotkeyEvent(event)
    if (!type) return
    event.stopPropagation()
    onHotkey(type, event)
  }
  onMounted(() => document.addEventListener('keydown', onKeydown))
  onBeforeUnmount(() => document.removeEventListener('keydown', onKeydown))
}
