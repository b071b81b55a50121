/*
 * Builds the GET actions that authors and genres share: a profile by id, a profile by slug, and a
 * search with pages. Each action reads the catalogue anew and passes its books to `profileOf`,
 * which finds the source, counts the books that belong to it and has `toProfile` shape the
 * response. Nothing is kept between requests, so the totals follow the catalogue.
 */
import type { BookEntry } from '../../library/publishing/Publication'
import { escapeText } from '../../library/publishing/markedText'
import { booksOf } from '../files/booksOf'
import { anybody, type Controller } from '../rest/Controller'
import { textOf } from '../rest/fields'

interface Source {
  slug: string
  name: string
  shortDescription: string
  faq: { question: string; answer: string }[]
  lifePeriod?: string
  biography?: string
}

/**
 * Escaping has to come first, otherwise the added em tags would be escaped too. An asterisk
 * without a partner stays as it is.
 */
const emphasised = (marked: string): string => escapeText(marked).replace(/\*([^*]+)\*/g, '<em>$1</em>')

/**
 * The id and the slug are the same value. A source without a biography also loses its
 * `lifePeriod`.
 */
function toProfile({ slug, name, shortDescription, faq, lifePeriod, biography }: Source, totalBooks: number) {
  return {
    _id: slug,
    slug,
    name,
    image: `${slug}.svg`,
    shortDescription: emphasised(shortDescription),
    FAQ: faq.map(({ question, answer }) => ({ question, answer: emphasised(answer) })),
    totalBooks,
    ...(biography !== undefined && { lifePeriod, BIO: emphasised(biography) }),
  }
}

interface Kind<Plural extends string> {
  sources: Source[]
  /** The name of the list in an answer, with a capital for its total. */
  plural: Plural
  idField: string
  belongs: (book: BookEntry, source: Source) => boolean
}

/** Authors and genres are asked for in the same way. */
export function profileActions<Plural extends string>(kind: Kind<Plural>): Controller['actions'] {
  const { sources, plural, idField, belongs } = kind
  // For example, 'authors' gives 'totalAuthors'.
  const total = `total${plural.charAt(0).toUpperCase()}${plural.slice(1)}`
  const profileOf = (slug: unknown, books: BookEntry[]) => {
    const source = sources.find((candidate) => candidate.slug === slug)
    // An unknown slug gives an empty object, not an error.
    return source ? toProfile(source, books.filter((book) => belongs(book, source)).length) : {}
  }
  return {
    'GET profile': anybody(({ data }, { publications }) =>
      profileOf(data[idField], booksOf(publications.catalogue())),
    ),
    'GET profileBySlug': anybody(({ data }, { publications }) =>
      profileOf(data.slug, booksOf(publications.catalogue())),
    ),
    'GET searchWithFilters': anybody(({ data }, { publications }) => {
      const books = booksOf(publications.catalogue())
      const term = textOf(data.filterText).toLowerCase()
      const found = sources.filter(({ name }) => name.toLowerCase().includes(term))
      // A limit that is missing, 0 or not a number means that everything found fits on one page.
      const limit = Number(data.limit) || found.length
      // Pages count from 0: page 2 with a limit of 20 starts at index 40.
      const start = (Number(data.page) || 0) * limit
      const shown = found.slice(start, start + limit)
      // The total counts all matches, not just those on this page.
      return { [total]: found.length, [plural]: shown.map(({ slug }) => profileOf(slug, books)) }
    }),
  }
}
