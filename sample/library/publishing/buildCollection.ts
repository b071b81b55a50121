import type { BookEntry, CollectionEntry, Publication } from './Publication'
import { digest } from './createStoredFile'

/** One entry of `collections.json`. */
export interface CollectionInfo {
  slug: string
  title: string
  author: string
  category: string
  language: string
  description: string
  shortDescription: string
  items: string[]
}

const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + number, 0)

/** Builds a collection of books. It has a cover and a catalogue entry, but no text. */
export function buildCollection(
  info: CollectionInfo,
  items: BookEntry[],
  covers: Publication['files'],
): Publication<CollectionEntry> {
  const cover = Object.fromEntries(covers.map(({ name, hash }) => [name, hash]))
  const version = digest(JSON.stringify([info, cover, items.map((item) => item.version)]))
  const entry: CollectionEntry = {
    id: info.slug,
    type: 'Collection',
    slug: info.slug,
    name: info.title,
    author: info.author,
    category: info.category,
    genres: [...new Set(items.flatMap(({ genres }) => genres))],
    difficulty: Math.round(sum(items.map(({ difficulty }) => difficulty)) / items.length),
    language: info.language,
    date:
      items
        .map(({ date }) => date)
        .sort()
        .at(-1) ?? '',
    shortDescription: info.shortDescription,
    audio: items.some(({ audio }) => audio),
    readingTime: sum(items.map(({ readingTime }) => readingTime)),
    wordsCount: sum(items.map(({ wordsCount }) => wordsCount)),
    weight: 12,
    cover,
    version,
    publish: { version: { value: version.slice(0, 7) } },
    accessStatus: 'Available',
    items,
  }
  return { id: info.slug, version, files: covers, entry }
}
