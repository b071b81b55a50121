import { watch, type Ref } from 'vue'
import { isRepeatedClick } from '@/controls/isRepeatedClick'

/** What can lie above a popup: a drop-down list, or another popup that is seen and keeps the rest from use. */
const LAYERS =
  '.v-menu.v-overlay--active, .v-overlay--active[aria-modal="true"]:has(> .v-overlay__content:not(.hidden) > .popup-wrapper)'
/** The lists of the text editor lie inside its popup. */
const INNER_LIST = '.ql-expanded'

const heightOf = (layer?: Element | null): number => (layer ? Number(getComputedStyle(layer).zIndex) || 0 : 0)

function isCovered(body: HTMLElement): boolean {
  const height = heightOf(body.closest('.v-overlay'))
  const isAbove = (layer: Element): boolean => heightOf(layer) > height
  return Boolean(body.querySelector(INNER_LIST)) || [...document.querySelectorAll(LAYERS)].some(isAbove)
}

interface OutsideClickState {
  /** Whether the press that has just ended beside the popup was meant for it: it closes only what lies on top. */
  isOnTop(): boolean
  /** Whether it was the second half of the double press that has opened the popup, and meant for nothing. */
  isOpening(): boolean
}

/** Looks when a press begins: a list closes then, and has gone when the press ends. */
export function useOutsideClickState(body: Readonly<Ref<HTMLElement | null>>): OutsideClickState {
  let isOnTop = true
  let isOpening = true

  const notePress = (event: MouseEvent): void => {
    isOpening &&= isRepeatedClick(event)
    // The popup keeps the focus.
    if (isOpening && body.value?.closest('.v-overlay')?.contains(document.activeElement))
      event.preventDefault()
    isOnTop = !isOpening && Boolean(body.value && !isCovered(body.value))
  }

  watch(body, (element, _before, onCleanup) => {
    if (!element) return
    isOpening = true
    document.addEventListener('mousedown', notePress, true)
    onCleanup(() => document.removeEventListener('mousedown', notePress, true))
  })
  return { isOnTop: () => isOnTop, isOpening: () => isOpening }
}
