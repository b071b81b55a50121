import { onMounted, onScopeDispose, type Ref } from 'vue'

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

/**
 * Whether the press that has just ended beside the popup was meant for it: it closes only what lies on top. A list
 * has gone by then, since it closes as soon as the press begins.
 */
export function useTopPress(body: Readonly<Ref<HTMLElement | null>>): () => boolean {
  let isOnTop = true
  const notePress = (): void => {
    isOnTop = Boolean(body.value && !isCovered(body.value))
  }
  onMounted(() => document.addEventListener('mousedown', notePress, true))
  onScopeDispose(() => document.removeEventListener('mousedown', notePress, true))
  return () => isOnTop
}
