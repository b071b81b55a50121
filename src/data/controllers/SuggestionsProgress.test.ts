/*
 * Stores one progress document in a test database and checks the word sum that
 * `suggestionsProgress` returns.
 */
import { expect, test } from 'vitest'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'
import { SuggestionsProgress } from '@/data/controllers/SuggestionsProgress'

test('the progress of suggested books includes only words that were read since the requested date', async () => {
  const context = createDocumentContextForTest()
  // Only the second range is from noon or later. It counts although it is ignored, hence 7.
  const ranges = [
    { date: '2024-03-01T08:00:00Z', wordsCount: 5 },
    { date: '2024-03-01T15:00:00Z', wordsCount: 7, ignore: true },
    { date: '', wordsCount: 9 },
  ]
  await context.userRW.put({ _id: 'bookprogress-a', ...{ ranges } })
  // Nothing is stored for `b`, so the result has no key for it.
  const request = { suggestionIds: ['a', 'b'], dateFrom: '2024-03-01T12:00:00Z' }
  expect(await SuggestionsProgress.suggestionsProgress(request, context)).toEqual({ a: { readWords: 7 } })
})
