import { AppConstants } from '@/core/constants/AppConstants'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { InTextLocator, type RangeLocator } from '@/reader/text/LocatorModel'
import { findTextSegments } from '@/reader/text/textSegments'

const {
  DICTIONARY_POPUP_MIN_HEIGHT: MIN_HEIGHT,
  DICTIONARY_POPUP_MAX_HEIGHT: MAX_HEIGHT,
  DICTIONARY_POPUP_SAFE_SPACE: SAFE_SPACE,
} = AppConstants
/** In px. In a lower popup, no text would be visible between the header and the footer. */
const MIN_USEFUL_HEIGHT = 120

export type DictionaryPlacement = 'top' | 'bottom'

/**
 * Returns the height limit of a popup in px. `space` is the free height above or below the selected text. If it is not
 * more than `MAX_HEIGHT`, a part of it stays free as a margin. In a small space, the limit is larger than the space,
 * and the popup can cover the text.
 */
export function getMaxPopupHeight(space: number): number {
  if (space <= MIN_HEIGHT) return MIN_HEIGHT
  return space <= MAX_HEIGHT ? space - SAFE_SPACE : space
}

/** Returns the rectangle of the character after or before a position. Returns undefined if it is not in the page. */
function measureCharacter(
  side: 'after' | 'before',
  locator?: RangeLocator['startLocator'],
): DOMRect | undefined {
  const paragraph = locator instanceof InTextLocator && ContentDomUtils.getElementByLocator(locator)
  if (!paragraph) return undefined
  const start = side === 'after' ? locator.logicalCharOffset : locator.logicalCharOffset - 1
  const [text] = findTextSegments(paragraph, [start, start + 1])
  if (!text) return undefined
  const character = new Range()
  character.setStart(text.textNode, text.start)
  character.setEnd(text.textNode, text.end)
  return character.getBoundingClientRect()
}

/**
 * Returns the top and bottom edge of the selected text, in px from the top of the window. The text itself is measured,
 * because its highlighting may already have been removed.
 */
function measureSelection(range: RangeLocator | null): { top: number; bottom: number } | undefined {
  const first = measureCharacter('after', range?.startLocator)
  const last = measureCharacter('before', range?.endLocator)
  return first && last && { top: first.top, bottom: last.bottom }
}

/**
 * Returns the edge of the window at which the dictionary popup opens, and its height limit in px. If the user has
 * opened the popup, it uses the larger space above or below the selected text, and may cover the selection menu. If it
 * opens automatically, or if that space is too small, it opens in the half of the window without the menu.
 */
export function getDictionaryPlacement(
  range: RangeLocator | null,
  isOpenedByUser = false,
): { placement: DictionaryPlacement; maxHeight?: number } {
  const selection = measureSelection(range)
  // If the selected text is not in the page, the space around it is unknown, and `MIN_HEIGHT` is used instead.
  const spaces = {
    top: selection?.top ?? MIN_HEIGHT,
    bottom: selection ? window.innerHeight - selection.bottom : MIN_HEIGHT,
  }
  if (selection && isOpenedByUser) {
    const placement = spaces.top > spaces.bottom ? 'top' : 'bottom'
    const space = spaces[placement]
    if (space >= MIN_USEFUL_HEIGHT) {
      // `Math.min` keeps the popup from covering the text.
      return { placement, maxHeight: Math.min(space, getMaxPopupHeight(space)) }
    }
  }
  const menu = document.querySelector('.context-menu .slider')
  if (!menu) return { placement: 'bottom' }
  const placement = menu.getBoundingClientRect().top <= window.innerHeight / 2 ? 'bottom' : 'top'
  return { placement, maxHeight: getMaxPopupHeight(spaces[placement]) }
}
