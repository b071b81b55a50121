import { expect, test } from 'vitest'
import { getMaxPopupHeight } from '@/dictionary/popup/getDictionaryPlacement'

test.each([
  [200, 250],
  [300, 280],
  [380, 360],
  [381, 381],
])(
  'with %i px between the selected text and the edge of the window, the popup is at most %i px high',
  (space, height) => {
    expect(getMaxPopupHeight(space)).toBe(height)
  },
)
