import { expect, test } from 'vitest'
import { getInfoPopupPosition } from '@/materials/info/getInfoPopupPosition'

const sizes = { windowHeight: 800, popupHeight: 200, marginTop: 24, marginBottom: 24 }

test.each([
  [100, 130, { top: '106px' }],
  [600, 630, { bottom: '176px' }],
  [200, 630, {}],
])('next to text from %i to %i px, the info popup has the position %o', (top, bottom, position) => {
  expect(getInfoPopupPosition({ ...sizes, top, bottom })).toEqual(position)
})
