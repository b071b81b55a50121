import { AppConstants } from '@/core/constants/AppConstants'

const {
  DICTIONARY_POPUP_MIN_HEIGHT: MIN_HEIGHT,
  DICTIONARY_POPUP_MAX_HEIGHT: MAX_HEIGHT,
  DICTIONARY_POPUP_SAFE_SPACE: SAFE_SPACE,
} = AppConstants

export type DictionaryPlacement = 'top' | 'bottom'

/** In px: as high as the selected words allow, all being in px. */
export function getDictionaryHeight(space: number): number {
  if (space <= MIN_HEIGHT) return MIN_HEIGHT
  return space <= MAX_HEIGHT ? space - SAFE_SPACE : space
}

function measureSpace(placement: DictionaryPlacement): number {
  const marks = document.getElementsByClassName('book-text-selection')
  const [first, last] = [marks[0], marks[marks.length - 1]]
  if (!first || !last) return MIN_HEIGHT
  return placement === 'top'
    ? first.getBoundingClientRect().top
    : window.innerHeight - last.getBoundingClientRect().bottom
}

/** In the half of the window that the selection menu leaves free. */
export function placeDictionary(): { placement: DictionaryPlacement; maxHeight?: number } {
  const menu = document.querySelector('.context-menu .slider')
  if (!menu) return { placement: 'bottom' }
  const placement = menu.getBoundingClientRect().top <= window.innerHeight / 2 ? 'bottom' : 'top'
  return { placement, maxHeight: getDictionaryHeight(measureSpace(placement)) }
}
