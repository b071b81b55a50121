import { libraryNumbers, popularBooks } from 'virtual:first-page'
import { expect, test } from 'vitest'
import { listCategoriesWithCounts } from '@/landing/about/listCategoriesWithCounts'
import { SeoTexts } from '@/landing/SeoTexts'

interface Work {
  title: string
  authors: { name: string }[]
  category: string
  difficulty: number
  audio: boolean
}

const works = import.meta.glob<Work>('/sample/library/*/book.json', { eager: true, import: 'default' })

test('the books on the page are those of the library', () => {
  expect(popularBooks).toHaveLength(12)
  for (const { slug, title, author, hasAudio, level, cover } of popularBooks) {
    const work = works[`/sample/library/${slug}/book.json`]
    expect({ title, author, hasAudio, level }).toEqual({
      title: work?.title,
      author: work?.authors.map(({ name }) => name).join(', '),
      hasAudio: work?.audio,
      level: String(work?.difficulty),
    })
    expect(cover).toContain('.webp')
  }
  const authors = SeoTexts.author.filter(({ promptWord }) => promptWord !== 'Various')
  const categories = new Set(Object.values(works).map(({ category }) => category))
  expect(libraryNumbers).toEqual({
    authors: authors.length,
    categories: categories.size,
    genres: SeoTexts.genre.length,
  })
})

test('a category has its count in whatever letters the server writes it, and none without a number', () => {
  const counts = { CHILDREN: 12, Drama: 0, Verse: 'many', History: 1.5, Novels: null }
  const counted = listCategoriesWithCounts(counts).filter(({ count }) => count)
  expect(counted.map(({ name, count }) => [name, count])).toEqual([['Children', 12]])
  expect(listCategoriesWithCounts({})).toHaveLength(10)
})
