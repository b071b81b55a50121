import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { getProgressToolbarHeight } from '@/reader/publication/scrolling/getProgressToolbarHeight'

const PARAGRAPH = `.${AppConstants.SCROLL_LIST_CLASS} .item`
const PLAY_BUTTONS = '.paragraph-play-buttons'
/** The markers or the cards in the margin, and the links that cards hold. */
const NOTES = '.annotation-sidebar :is(.annotation, .chip-item, a)'

const isBelowToolbar = (element: Element): boolean =>
  element.getBoundingClientRect().top >= ReaderLayoutConstants.TOOLBAR_HEIGHT

function createSight(): (element: Element) => boolean {
  const end = window.innerHeight - getProgressToolbarHeight()
  return (element) => isBelowToolbar(element) && element.getBoundingClientRect().bottom <= end
}

function chooseStop(elements: HTMLElement[], isWanted: (element: HTMLElement) => boolean): void {
  const stop = elements.find(isWanted)
  for (const element of elements) element.tabIndex = element === stop ? 0 : -1
}

/**
 * A tab stop for each paragraph and each note would be in everybody's way, and take the text along: only the first one on
 * the screen has it.
 */
export function useTabStops(text: Readonly<Ref<HTMLElement | null>>): void {
  const findAll = (selector: string): HTMLElement[] => [
    ...(text.value?.querySelectorAll<HTMLElement>(selector) ?? []),
  ]

  function move({ key }: KeyboardEvent): void {
    if (key !== 'Tab') return
    const isInSight = createSight()
    const { activeElement } = document
    // Whoever goes through the text would meet another note after each link.
    if (activeElement?.closest(PARAGRAPH) && isInSight(activeElement)) return
    chooseStop(
      findAll(PLAY_BUTTONS),
      (button) => isBelowToolbar(button) && getComputedStyle(button).pointerEvents !== 'none',
    )
    chooseStop(findAll(NOTES), (note) => note.localName !== 'a' && isInSight(note))
  }

  // The browser goes on after it, and notes may have come since the text was last moved.
  onMounted(() => document.addEventListener('keydown', move, true))
  onBeforeUnmount(() => document.removeEventListener('keydown', move, true))
}
