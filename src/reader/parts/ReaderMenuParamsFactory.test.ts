import { expect, test } from 'vitest'
import { ReaderMenuParamsFactory } from '@/reader/parts/ReaderMenuParamsFactory'

test.each([
  [
    { top: 20, left: innerWidth - 100, width: 300 },
    { top: '20px', 'margin-left': `${innerWidth - 300}px` },
  ],
  [
    { top: -5, left: -20 },
    { top: '0px', 'margin-left': '0px' },
  ],
  [{}, {}],
])('a menu at %o stays in the window', (place, position) => {
  expect({ ...ReaderMenuParamsFactory.createMenuPosition(place) }).toEqual(position)
})

test('a position keeps its top when only the left changes', () => {
  const position = ReaderMenuParamsFactory.createMenuPosition({ top: 20, left: 30 })
  expect({ ...position.changePosition({ top: null, left: null }) }).toEqual({ top: '20px' })
})
