import { expect, test } from 'vitest'
import { getInfoPopupPosition } from '@/materials/info/getInfoPopupPosition'

const room = { windowHeight: 800, popupHeight: 200, marginTop: 24, marginBottom: 24 }

test.each([
  [100, 130, { top: '106px' }],
  [600, 630, { bottom: '176px' }],
  [200, 630, {}],
])('text from %i to %i px has the popup at %o', (top, bottom, place) => {
  expect(getInfoPopupPosition({ ...room, top, bottom })).toEqual(place)
})
