import type { BookEntry, CollectionEntry } from './publishing/Publication'
import { randomNumbers } from './randomNumbers'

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
const authorsCount = 700
const genresCount = 30

/** An answer of `studyGuidesView` with so many records, for tests and measurements. The same seed gives the same one. */
export function generateCatalogue(count: number, seed = 1): LibraryView {
  const random = randomNumbers(seed)
  const below = (limit: number): number => Math.floor(random() * limit)
  const pick = <T>(list: readonly T[]): T => list[below(list.length)] as T
  const phrase = (length: number): string => {
    const text = Array.from({ length }, () => pick(words)).join(' ')
    return text.charAt(0).toUpperCase() + text.slice(1)
  }
  const hash = (): string =>
    Array.from({ length: 3 }, () =>
      below(2 ** 28)
        .toString(16)
        .padStart(7, '0'),
    ).join('')
  const author = (): { name: string; slug: string } => {
    const number = below(authorsCount)
    const slug = `${words[number % words.length]}-${words[Math.floor(number / words.length)]}`
    return { name: slug.replace(/\b\w/g, (letter) => letter.toUpperCase()).replace('-', ' '), slug }
  }

  function book(id: string, language: string): BookEntry {
    const authorList = random() < 0.1 ? [author(), author()] : [author()]
    const readingTime = 60_000 * (1 + below(600))
    const version = hash()
    return {
      id,
      type: 'Book',
      slug: id,
      name: phrase(2 + below(4)),
      author: authorList.map(({ name }) => name).join(', '),
      authorList,
      category: pick(categories),
      genres: [`Genre ${below(genresCount)}`, `Genre ${below(genresCount)}`],
      difficulty: 1 + below(12),
      language,
      date: `${2000 + below(26)}-0${1 + below(9)}-01`,
      shortDescription: `${phrase(12)}.`,
      audio: random() < 0.4,
      readingTime,
      wordsCount: (readingTime / 60_000) * 140,
      weight: 1 + below(5),
      cover: Object.fromEntries(coverSizes.map((size) => [`cover_${size}.webp`, `${hash()}.webp`])),
      toc: [],
      version,
      publish: { version: { value: version.slice(0, 7) } },
      accessStatus: 'Available',
    }
  }

  const libraryView: LibraryView['libraryView'] = {}
  for (let number = 0; number < count; number += 1) {
    const id = `record-${number}`
    const language = pick(languages)
    const record = book(id, language)
    const isCollection = number % 10 === 9
    const items = Array.from({ length: isCollection ? 1 + below(8) : 0 }, (_, item) =>
      book(`${id}-${item}`, language),
    )
    const { authorList: _, toc: __, ...common } = record
    ;(libraryView[language] ??= []).push(isCollection ? { ...common, type: 'Collection', items } : record)
  }
  return { studyGuidesView: {}, libraryView }
}
