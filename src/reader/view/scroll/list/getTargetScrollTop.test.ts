import { expect, test } from 'vitest'
import { adjustScrollTop } from '@/reader/view/scroll/list/getTargetScrollTop'

test.each([
  ['far above the visible text', 1000, 200, 136],
  ['just above the visible text', 1000, 936, 1000],
  ['visible', 1000, 1400, 1000],
  ['far below the visible text', 1000, 2000, 1500],
])(
  'if the required position is %s, the scroll position changes only as far as necessary',
  (_title, top, requiredTop, expectedTop) => {
    expect(adjustScrollTop(top, requiredTop, 500, 64)).toBe(expectedTop)
  },
)
