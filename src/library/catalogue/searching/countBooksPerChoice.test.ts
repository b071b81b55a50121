import { expect, test } from 'vitest'
import { countBooksPerChoice } from '@/library/catalogue/searching/countBooksPerChoice'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { BookRecord } from '@/library/records/BookRecord'
import { CollectionRecord } from '@/library/records/CollectionRecord'

const HOUR = 3_600_000
const drama = new BookRecord({
  id: 'a',
  category: 'Drama',
  genres: ['constructor'],
  difficulty: 7.5,
  audio: true,
})
const novel = new BookRecord({ id: 'b', category: 'Novels', genres: ['Love'], readingTime: HOUR })
const item = { id: 'i', readingTime: 1, isContentDownloaded: true, isAudioDownloaded: true }
const collection = new CollectionRecord({ id: 'c', category: 'Novels', items: [item] })
const copies = ['recent', 'SuggestedBook'].map((category) => drama.with({ category }))

const library = [drama, novel, collection, ...copies]
const candidates = [drama, novel, ...collection.items, collection, ...copies]

test('the number of books for a genre or category ignores the selected genres or categories', () => {
  const searcher = new LibrarySearcher({ categories: ['Novels'], genres: ['constructor'] })
  const counters = countBooksPerChoice(library, candidates, searcher)
  expect(counters.filterProps).toMatchObject({
    categories: { Drama: 0, Novels: 0, recent: 0 },
    genres: { constructor: 0, Love: 0 },
    audio: 0,
  })
  expect(counters.filterPropsWithoutGenres).toMatchObject({
    categories: { Novels: 2 },
    genres: { constructor: 0, Love: 1 },
    durations: { oneFive: 1 },
    offline: 1,
  })
  expect(counters.filterPropsWithoutCategories).toMatchObject({
    categories: { Drama: 1, Novels: 0, recent: 1 },
    genres: { constructor: 1, Love: 0 },
    difficulties: { 7: 1 },
    audio: 1,
  })
})

test('countBooksPerChoice leaves out categories and durations that do not occur in the library', () => {
  const { filterProps } = countBooksPerChoice([novel], candidates, new LibrarySearcher())
  expect(Object.keys(filterProps.categories)).toEqual(['Novels'])
  expect(Object.keys(filterProps.durations)).toEqual(['oneFive'])
})

test.each(['recent', 'suggestedbook', 'SuggestedBook', 'recent_de'])(
  'on the page of the special category "%s", the copies of books in this category are also counted',
  (name) => {
    const { filterProps } = countBooksPerChoice(library, candidates, new LibrarySearcher(), name)
    expect(filterProps.audio).toBe(2)
  },
)
