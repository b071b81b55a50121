import { expect, test } from 'vitest'
import { escapeText } from '@/core/SafeMarkup'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { createMissingTextRequest } from '@/reader/view/scroll/createMissingTextRequest'

/** A book of 1000 paragraphs; the text of 300 to 599 is loaded. */
const items = Array.from({ length: 1000 }, (_, index): ParagraphItem => {
  const paragraph = index >= 300 && index < 600 ? escapeText('text') : undefined
  return { id: `para_${index + 1}`, index, paraNum: index, words: 1, paragraph }
})

test.each([
  ['D', 559, undefined],
  ['D', 560, [600, 720]],
  ['D', 599, [600, 720]],
  ['U', 340, undefined],
  ['U', 339, [180, 300]],
  ['', 599, undefined],
] as const)(
  'if the text is scrolled in the direction "%s" and paragraph %i is the last rendered one there, the paragraphs %o are requested',
  (renderDirection, edge, expectedRange) => {
    const request = createMissingTextRequest(
      items,
      {
        isTooFar: false,
        offset: 0,
        height: 0,
        startIndex: renderDirection === 'U' ? edge + 20 : edge - 20,
        renderDirection,
        itemSlotPositions: { topItemSlotIndex: edge, bottomItemSlotIndex: edge },
      },
      'book',
      120,
    )
    const position = items.findIndex(({ id }) => id === request?.paraId)
    const { from = 0, to = 0 } = request?.directionRange ?? {}
    expect(request && [position + from, position + to]).toEqual(expectedRange)
  },
)
