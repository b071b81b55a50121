import { expect, test } from 'vitest'
import { createBlockIds } from './createBlockIds'

test.each([
  ['paragraph', 'b36683e27b'],
  ['image', 'b1ba47ae6e'],
] as const)(
  'the id of a block with the kind "%s" does not change, because notes are stored with it',
  (kind, id) => {
    expect(createBlockIds([{ kind, text: 'A fox', notes: [] }])).toEqual([id])
  },
)
