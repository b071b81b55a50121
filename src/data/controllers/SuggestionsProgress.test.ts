import { expect, test } from 'vitest'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'
import { SuggestionsProgress } from '@/data/controllers/SuggestionsProgress'

test('of suggested books the words count that were read since the date', async () => {
  const place = createDocumentContextForTest()
  const ranges = [
    { date: '2024-03-01T08:00:00Z', wordsCount: 5 },
    { date: '2024-03-01T15:00:00Z', wordsCount: 7, ignore: true },
    { date: '', wordsCount: 9 },
  ]
  await place.userRW.put({ _id: 'bookprogress-a', ...{ ranges } })
  const request = { suggestionIds: ['a', 'b'], dateFrom: '2024-03-01T12:00:00Z' }
  expect(await SuggestionsProgress.suggestionsProgress(request, place)).toEqual({ a: { readWords: 7 } })
})
