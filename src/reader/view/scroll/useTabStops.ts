import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { getProgressToolbarHeight } from '@/reader/publication/scrolling/getProgressToolbarHeight'

const PARAGRAPH = `.${AppConstants.SCROLL_LIST_CLASS} .item`
const PLAY_BUTTONS = '.paragraph-play-buttons'
/** The notes in the margin, and the links that they contain. */
const NOTES = '.annotation-sidebar :is(.annotation, .chip-item, a)'

const isBelowToolbar = (element: Element): boolean =>
  element.getBoundingClientRect().top >= ReaderLayoutConstants.TOOLBAR_HEIGHT

/** Returns a function that checks whether an element is completely visible between the toolbars. */
function createVisibilityCheck(): (element: Element) => boolean {
  const bottom = window.innerHeight - getProgressToolbarHeight()
  return (element) => isBelowToolbar(element) && element.getBoundingClientRect().bottom <= bottom
}

/** Makes only the first suitable element reachable with the Tab key. */
function setTabStop(elements: HTMLElement[], isSuitable: (element: HTMLElement) => boolean): void {
  const tabStop = elements.find(isSuitable)
  for (const element of elements) element.tabIndex = element === tabStop ? 0 : -1
}

/**
 * Makes only the first visible play button and the first visible note reachable with the Tab key. If all of them were,
 * users would have to press Tab very often to get past the text, and the text would scroll with the focus.
 */
export function useTabStops(text: Readonly<Ref<HTMLElement | null>>): void {
  const findAll = (selector: string): HTMLElement[] => [
    ...(text.value?.querySelectorAll<HTMLElement>(selector) ?? []),
  ]

  function updateTabStops({ key }: KeyboardEvent): void {
    if (key !== 'Tab') return
    const isVisible = createVisibilityCheck()
    const { activeElement } = document
    // While the focus moves through the links of the visible text, the tab stops must not change. Otherwise, Tab would
    // lead to another note after each link.
    if (activeElement?.closest(PARAGRAPH) && isVisible(activeElement)) return
    // The play buttons of headings and images are invisible, with `pointer-events: none`. If no other button is
    // visible, the next one below the window is the tab stop.
    setTabStop(
      findAll(PLAY_BUTTONS),
      (button) => isBelowToolbar(button) && getComputedStyle(button).pointerEvents !== 'none',
    )
    setTabStop(findAll(NOTES), (note) => note.localName !== 'a' && isVisible(note))
  }

  // The tab stops are updated when Tab is pressed, before the browser moves the focus. After scrolling would be too
  // early, because notes may still be loaded.
  onMounted(() => document.addEventListener('keydown', updateTabStops, true))
  onBeforeUnmount(() => document.removeEventListener('keydown', updateTabStops, true))
}
