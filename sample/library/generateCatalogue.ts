import type { BookEntry, CollectionEntry } from './publishing/Publication'
import { createRandom } from './createRandom'

export interface LibraryView {
  studyGuidesView: Record<string, never>
  libraryView: Record<string, (BookEntry | CollectionEntry)[]>
}

const words =
  'amber baker bell boat bridge button candle cellar clock cloud coat door ferry fox garden goose harbour hat island kettle lamp lantern ladder letter lion map mill moon needle night octopus orchard owl piano pocket queue rain river rope sailor scale snail stair tower train umbrella valley walrus window winter'.split(
    ' ',
  )
const categories = [
  'Children',
  'Short Stories',
  'Novels',
  'Drama',
  'Verse',
  'Ideas',
  'History',
  'Science',
  'Religion',
]
const languages = ['en', 'en', 'en', 'en', 'de', 'ar']
const coverSizes = ['96x126', '146x194', '192x252', '304x400']
const AUTHORS_COUNT = 700
const GENRES_COUNT = 30

/**
 * Creates a response of `studyGuidesView` with `count` random records, for tests and performance measurements. The same
 * seed returns the same records.
 */
export function generateCatalogue(count: number, seed = 1): LibraryView {
  const random = createRandom(seed)
  const getRandomInteger = (limit: number): number => Math.floor(random() * limit)
  const pickRandom = <T>(list: readonly T[]): T => list[getRandomInteger(list.length)] as T
  const createPhrase = (length: number): string => {
    const text = Array.from({ length }, () => pickRandom(words)).join(' ')
    return text.charAt(0).toUpperCase() + text.slice(1)
  }
  const createRandomHash = (): string =>
    Array.from({ length: 3 }, () =>
      getRandomInteger(2 ** 28)
        .toString(16)
        .padStart(7, '0'),
    ).join('')
  const createAuthor = (): { name: string; slug: string } => {
    const number = getRandomInteger(AUTHORS_COUNT)
    const slug = `${words[number % words.length]}-${words[Math.floor(number / words.length)]}`
    return { name: slug.replace(/\b\w/g, (letter) => letter.toUpperCase()).replace('-', ' '), slug }
  }

  function createBook(id: string, language: string): BookEntry {
    const authorList = random() < 0.1 ? [createAuthor(), createAuthor()] : [createAuthor()]
    const readingTime = 60_000 * (1 + getRandomInteger(600))
    const version = createRandomHash()
    return {
      id,
      type: 'Book',
      slug: id,
      name: createPhrase(2 + getRandomInteger(4)),
      author: authorList.map(({ name }) => name).join(', '),
      authorList,
      category: pickRandom(categories),
      genres: [`Genre ${getRandomInteger(GENRES_COUNT)}`, `Genre ${getRandomInteger(GENRES_COUNT)}`],
      difficulty: 1 + getRandomInteger(12),
      language,
      date: `${2000 + getRandomInteger(26)}-0${1 + getRandomInteger(9)}-01`,
      shortDescription: `${createPhrase(12)}.`,
      audio: random() < 0.4,
      readingTime,
      wordsCount: (readingTime / 60_000) * 140,
      weight: 1 + getRandomInteger(5),
      cover: Object.fromEntries(
        coverSizes.map((size) => [`cover_${size}.webp`, `${createRandomHash()}.webp`]),
      ),
      toc: [],
      version,
      publish: { version: { value: version.slice(0, 7) } },
      accessStatus: 'Available',
    }
  }

  const libraryView: LibraryView['libraryView'] = {}
  for (let number = 0; number < count; number += 1) {
    const id = `record-${number}`
    const language = pickRandom(languages)
    const record = createBook(id, language)
    // Every tenth record is a collection.
    const isCollection = number % 10 === 9
    const items = Array.from({ length: isCollection ? 1 + getRandomInteger(8) : 0 }, (_, item) =>
      createBook(`${id}-${item}`, language),
    )
    const { authorList: _, toc: __, ...common } = record
    ;(libraryView[language] ??= []).push(isCollection ? { ...common, type: 'Collection', items } : record)
  }
  return { studyGuidesView: {}, libraryView }
}
