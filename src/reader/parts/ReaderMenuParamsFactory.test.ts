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
])('createMenuPosition keeps a menu at %o inside the window', (requested, styles) => {
  expect({ ...ReaderMenuParamsFactory.createMenuPosition(requested) }).toEqual(styles)
})

test('changePosition with null keeps the top of a menu and removes its left margin', () => {
  const position = ReaderMenuParamsFactory.createMenuPosition({ top: 20, left: 30 })
  expect({ ...position.changePosition({ top: null, left: null }) }).toEqual({ top: '20px' })
})
