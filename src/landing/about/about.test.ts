import { libraryNumbers, popularBooks } from 'virtual:first-page'
import { expect, test } from 'vitest'
import { listCategoriesWithCounts } from '@/landing/about/listCategoriesWithCounts'
import { SeoTexts } from '@/landing/SeoTexts'

interface Book {
  title: string
  authors: { name: string }[]
  category: string
  difficulty: number
  audio: boolean
}

const books = import.meta.glob<Book>('/sample/library/*/book.json', { eager: true, import: 'default' })

test('the popular books and the numbers on the About page match the sample library', () => {
  expect(popularBooks).toHaveLength(12)
  for (const { slug, title, author, hasAudio, level, cover } of popularBooks) {
    const book = books[`/sample/library/${slug}/book.json`]
    expect({ title, author, hasAudio, level }).toEqual({
      title: book?.title,
      author: book?.authors.map(({ name }) => name).join(', '),
      hasAudio: book?.audio,
      level: String(book?.difficulty),
    })
    expect(cover).toContain('.webp')
  }
  const authors = SeoTexts.author.filter(({ promptWord }) => promptWord !== 'Various')
  const categories = new Set(Object.values(books).map(({ category }) => category))
  expect(libraryNumbers).toEqual({
    authors: authors.length,
    categories: categories.size,
    genres: SeoTexts.genre.length,
  })
})

test('listCategoriesWithCounts accepts category names in upper and lower case, and ignores invalid numbers', () => {
  const counts = { CHILDREN: 12, Drama: 0, Verse: 'many', History: 1.5, Novels: null }
  const counted = listCategoriesWithCounts(counts).filter(({ count }) => count)
  expect(counted.map(({ name, count }) => [name, count])).toEqual([['Children', 12]])
  expect(listCategoriesWithCounts({})).toHaveLength(10)
})
