import { expect, test } from 'vitest'
import { Brands } from '@/core/constants/application/Brands'
import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { SeoTexts } from '@/landing/SeoTexts'
import { CategoryIconLists } from '@/library/catalogue/CategoryIconLists'

interface Book {
  language: string
  genres: string[]
  authors: { name: string }[]
}

const books = Object.values(
  import.meta.glob<Book>('/sample/library/*/book.json', { eager: true, import: 'default' }),
)
const categories = Object.values(Brands).flatMap((brand) => CategoryIconLists[brand])

test.each([
  ['category', categories.map(({ name }) => name).filter((name) => name !== LibraryCategoryKeys.NEW)],
  ['genre', books.filter(({ language }) => language === 'en').flatMap(({ genres }) => genres)],
  ['author', books.flatMap(({ authors }) => authors.map(({ name }) => name))],
] as const)('each %s in the sample library has exactly one text for search engines', (kind, names) => {
  expect(names.length).toBeGreaterThan(0)
  expect(SeoTexts[kind].map(({ promptWord }) => promptWord).toSorted()).toEqual(
    [...new Set(names)].toSorted(),
  )
})
