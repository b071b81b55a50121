import { expect, test } from 'vitest'
import { adjustScrollTop } from '@/reader/view/scroll/list/getTargetScrollTop'

test.each([
  ['far above', 1000, 200, 136],
  ['just above', 1000, 936, 1000],
  ['on the screen', 1000, 1400, 1000],
  ['far below', 1000, 2000, 1500],
])('a required place %s', (_place, top, required, wanted) => {
  expect(adjustScrollTop(top, required, 500)).toBe(wanted)
})
