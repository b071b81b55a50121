import { AppConstants } from '@/core/constants/AppConstants'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextLocator, type RangeLocator } from '@/reader/text/LocatorModel'

const {
  DICTIONARY_POPUP_MIN_HEIGHT: MIN_HEIGHT,
  DICTIONARY_POPUP_MAX_HEIGHT: MAX_HEIGHT,
  DICTIONARY_POPUP_SAFE_SPACE: SAFE_SPACE,
} = AppConstants
/** In px: below this nothing could be read between its header and its footer. */
const LOWEST = 120

export type DictionaryPlacement = 'top' | 'bottom'

/** In px: as high as the selected words allow, all being in px. */
export function getMaxPopupHeight(space: number): number {
  if (space <= MIN_HEIGHT) return MIN_HEIGHT
  return space <= MAX_HEIGHT ? space - SAFE_SPACE : space
}

/** In px from the top of the window, also of words that have lost their paint. */
function measureWords(range: RangeLocator | null): { top: number; bottom: number } | undefined {
  const ends = [range?.startLocator, range?.endLocator].map((place, index) => {
    const paragraph = place instanceof InTextLocator && ContentDomUtils.getElementByLocator(place)
    if (!paragraph) return undefined
    const start = place.logicalCharOffset - index
    const [text] = ContentTextUtils.convertIntoDomLocatorBlock([start, start + 1], paragraph)
    if (!text) return undefined
    const character = new Range()
    character.setStart(text.textNode, text.start)
    character.setEnd(text.textNode, text.end)
    return character.getBoundingClientRect()
  })
  const [first, last] = ends
  return first && last && { top: first.top, bottom: last.bottom }
}

/**
 * What opens by itself leaves the selection menu free. What was asked for may cover the menu, but not the words: it
 * takes the larger room beside them.
 */
export function getDictionaryPlacement(
  range: RangeLocator | null,
  isAskedFor = false,
): { placement: DictionaryPlacement; maxHeight?: number } {
  const words = measureWords(range)
  const rooms = {
    top: words?.top ?? MIN_HEIGHT,
    bottom: words ? window.innerHeight - words.bottom : MIN_HEIGHT,
  }
  if (words && isAskedFor) {
    const placement = rooms.top > rooms.bottom ? 'top' : 'bottom'
    const room = rooms[placement]
    if (room >= LOWEST) return { placement, maxHeight: Math.min(room, getMaxPopupHeight(room)) }
  }
  const menu = document.querySelector('.context-menu .slider')
  if (!menu) return { placement: 'bottom' }
  const placement = menu.getBoundingClientRect().top <= window.innerHeight / 2 ? 'bottom' : 'top'
  return { placement, maxHeight: getMaxPopupHeight(rooms[placement]) }
}
