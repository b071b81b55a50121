import { afterAll, beforeAll, expect, test } from 'vitest'
import { generateBook } from '../../library/generateBook'
import type { IndexEntry } from '../../library/publishing/assembleText'
import { fileMapName, type FileMap } from '../../library/publishing/writePublication'
import { booksOf } from '../files/booksOf'
import { serveForTest, type ServedBackEnd } from '../testing/serveForTest'
import { readParagraphs } from './readParagraphs'

interface FoundPassage {
  publicationId: string
  paraId: string
  locator: string
  text: string
  marks: [number, number][]
}

interface Found {
  totalResults: number
  books: number
  query: { standAloneWords: string[]; quotes: string[] }
  passages: FoundPassage[]
  results: (Found & { publicationId: string; title: string })[]
  categories: { name: string; originalName: string; genres: string[] }[]
}

let server: ServedBackEnd

beforeAll(async () => {
  server = await serveForTest()
}, 60_000)
afterAll(() => server.close())

async function search(request: Record<string, unknown>): Promise<Found> {
  const query = new URLSearchParams(
    Object.entries(request).map(([name, value]) => [
      name,
      typeof value === 'string' ? value : JSON.stringify(value),
    ]),
  )
  const response = await fetch(`${server.origin}/server/rest/publications/searchText?${query}`)
  expect(response.status).toBe(200)
  return response.json() as Promise<Found>
}

const marked = ({ text, marks }: FoundPassage): string[] => marks.map(([from, to]) => text.slice(from, to))

test('the words of every published paragraph are those that the reader counts', async () => {
  const { publications } = server.services
  let count = 0
  for (const { id } of booksOf(publications.catalogue())) {
    const file = async (name: string) => JSON.parse(String(await publications.file(id, name))) as unknown
    const { map } = (await file(fileMapName)) as FileMap
    const index = Object.values((await file(map['index.json'] ?? '')) as Record<string, IndexEntry>)
    const paragraphs = await readParagraphs(publications, id)
    const words = paragraphs.map(({ text }) => text.split(/\s+/).filter(Boolean).length)
    expect(words, id).toEqual(index.map((entry) => entry.words))
    count += words.length
  }
  expect(count).toBeGreaterThan(800)
})

test.each([
  { text: 'umbrellas', passages: 8, books: 4 },
  { text: 'all right', passages: 4, books: 3 },
  { text: '"all right"', passages: 1, books: 1, quotes: ['all right'] },
  { text: 'creme caramel', passages: 1, books: 1, forms: ['Crème', 'Caramel'] },
  { text: 'ليمون', passages: 4, books: 1 },
  { text: 'لَيْمُون', passages: 4, books: 1 },
  { text: 'STRASSE', language: 'de', passages: 1, books: 1, forms: ['Straße'] },
  { text: 'ЛОДКИ', passages: 3, books: 1 },
  { text: '(.*', passages: 0, books: 0 },
  { text: '<b>', passages: 0, books: 0 },
])('the library is searched for $text', async ({ text, language = 'en', passages, books, quotes, forms }) => {
  const found = await search({ text, language })
  expect(found).toMatchObject({ totalResults: passages, books })
  if (quotes) expect(found.results[0]?.query.quotes).toEqual(quotes)
  if (forms) expect(marked(found.results[0]?.passages[0] as FoundPassage)).toEqual(forms)
})

test('inside a book every passage is given in its order, with the forms that the book has', async () => {
  const { query, passages } = await search({
    publicationId: 'the-tall-chair',
    text: 'climbing',
    language: 'en',
  })
  expect(passages).toHaveLength(7)
  expect(query.standAloneWords).toEqual(expect.arrayContaining(['climb', 'climbed']))
  const numbers = passages.map(({ paraId }) => Number(paraId.replace('para_', '')))
  expect(numbers).toEqual(numbers.toSorted((a, b) => a - b))
  expect(passages[0]?.locator).toMatch(new RegExp(`^${numbers[0]}\\.\\d+\\.\\d+$`))
  const shown = await search({ publicationId: 'the-tall-chair', text: 'climbing', from: 3 })
  expect(shown.passages.map(({ paraId }) => paraId)).toEqual(passages.slice(3).map(({ paraId }) => paraId))
  expect(marked(shown.passages[0] as FoundPassage)[0]).toMatch(/^climb/i)
})

test('a phrase is found in its order only, and stands in the text where its locator says', async () => {
  const { results } = await search({ text: '"all right"', language: 'en' })
  expect(results[0]?.passages[0]).toMatchObject({ publicationId: 'the-tall-chair', paraId: 'para_252' })
})

test('books that come, change and go are searched as they are', async () => {
  const { publications } = server.services
  const before = publications.catalogue()
  const publish = async (text: string) =>
    publications.add(
      await generateBook(0, 0, 1, { id: 'added', category: 'Ideas', genres: ['Essay'], text }),
      true,
    )
  const count = async (text: string, categories: object[] = []) =>
    (await search({ text, language: 'en', categories })).totalResults

  await publish('A zeppelin well-known to all.')
  expect(await count('zeppelins')).toBe(1)
  const { results } = await search({ text: 'known', language: 'en' })
  const added = results.find(({ publicationId }) => publicationId === 'added')
  expect(added?.query.standAloneWords).toEqual(['well-known'])
  expect(await count('zeppelins', [{ name: 'ideas', genres: [] }])).toBe(1)
  expect(await count('zeppelins', [{ name: 'ideas', genres: ['Humour'] }])).toBe(0)
  expect(await count('zeppelins', [{ name: 'short-stories', genres: [] }])).toBe(0)

  await publish('A balloon.')
  expect([await count('zeppelin'), await count('balloon')]).toEqual([0, 1])
  publications.replaceCatalogue(before)
  expect(await count('balloon')).toBe(0)
})
