import { watch, type Ref } from 'vue'
import { isRepeatedClick } from '@/controls/isRepeatedClick'

/** What can cover a popup: an open drop-down list, or another modal popup that is not hidden. */
const UPPER_LAYERS =
  '.v-menu.v-overlay--active, .v-overlay--active[aria-modal="true"]:has(> .v-overlay__content:not(.hidden) > .popup-wrapper)'
/** An open list of the text editor. Unlike other lists, it is inside the popup. */
const INNER_LIST = '.ql-expanded'

const getZIndex = (layer?: Element | null): number =>
  layer ? Number(getComputedStyle(layer).zIndex) || 0 : 0

function isCovered(body: HTMLElement): boolean {
  const zIndex = getZIndex(body.closest('.v-overlay'))
  const isAbove = (layer: Element): boolean => getZIndex(layer) > zIndex
  return Boolean(body.querySelector(INNER_LIST)) || [...document.querySelectorAll(UPPER_LAYERS)].some(isAbove)
}

interface LastOutsideClick {
  /** False if something covered the popup when the mouse button was pressed. The click then only closes that layer. */
  wasOnTop(): boolean
  /** Whether the click is the second half of the double click that opened the popup. It must have no effect. */
  isOpeningClick(): boolean
}

/**
 * Describes the last click outside a popup. The state is determined on "mousedown", because an open list has already
 * closed before "click".
 */
export function useLastOutsideClick(body: Readonly<Ref<HTMLElement | null>>): LastOutsideClick {
  let wasOnTop = true
  let isOpeningClick = true

  const onMouseDown = (event: MouseEvent): void => {
    // Stays true only for the second half of the double click that opened the popup.
    isOpeningClick &&= isRepeatedClick(event)
    // Prevents the browser from moving the focus out of the popup.
    if (isOpeningClick && body.value?.closest('.v-overlay')?.contains(document.activeElement))
      event.preventDefault()
    wasOnTop = !isOpeningClick && Boolean(body.value && !isCovered(body.value))
  }

  watch(body, (element, _before, onCleanup) => {
    if (!element) return
    isOpeningClick = true
    document.addEventListener('mousedown', onMouseDown, true)
    onCleanup(() => document.removeEventListener('mousedown', onMouseDown, true))
  })
  return { wasOnTop: () => wasOnTop, isOpeningClick: () => isOpeningClick }
}
