import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { generateBook } from '../../library/generateBook'
import type { IndexEntry } from '../../library/publishing/assembleText'
import type { Catalogue } from '../../library/publishing/publishLibrary'
import { fileMapName, type FileMap } from '../../library/publishing/writePublication'
import { listAllBooks } from '../files/listAllBooks'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'
import { readPublishedParagraphs } from './readPublishedParagraphs'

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

let server: StartedBackEnd

beforeAll(async () => {
  server = await startBackEndForTest()
}, 60_000)
afterAll(() => server.close())

let catalogue: Catalogue
beforeEach(() => {
  catalogue = server.services.publications.getCatalogue()
})
afterEach(() => server.services.publications.replaceCatalogue(catalogue))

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
  for (const { id } of listAllBooks(publications.getCatalogue())) {
    const file = async (name: string) => JSON.parse(String(await publications.read(id, name))) as unknown
    const { map } = (await file(fileMapName)) as FileMap
    const index = Object.values((await file(map['index.json'] ?? '')) as Record<string, IndexEntry>)
    const paragraphs = await readPublishedParagraphs(publications, id)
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
  { text: 'herring', passages: 6, books: 1, forms: ['herring'] },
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

const publish = async (text: string, id = 'added') =>
  server.services.publications.add(
    await generateBook(0, 0, 1, { id, category: 'Ideas', genres: ['Essay'], text }),
    true,
  )

test('English words are found with their apostrophes, and never for the beginning of another one', async () => {
  const texts = ['Some news.', 'A new hat.', 'It’s late.', 'It rains.', 'You can’t.', 'Don’t go.']
  await publish([...texts, 'Nora’s herring.', 'Nora saw her.'].join('\n\n'))
  const find = async (text: string) => {
    const { passages } = await search({ publicationId: 'added', text, from: 0 })
    return passages.map((passage) => passage.text).join(' ')
  }
  expect(await find('news')).toBe('Some news.')
  expect(await find("it's")).toBe('It’s late.')
  expect(await find('don’t')).toBe('Don’t go.')
  expect(await find("Nora's")).toBe('Nora’s herring.')
  expect(await find('nora')).toBe('Nora’s herring. Nora saw her.')
  expect(await find('her')).toBe('Nora saw her.')
})

test('books with the word as it was typed come first', async () => {
  await publish('Zeppelins, zeppelins, zeppelins.')
  await publish('Nobody in the whole town had ever seen a zeppelin before that day.', 'other')
  const idsOf = async (text: string) =>
    (await search({ text, language: 'en' })).results.map(({ publicationId }) => publicationId)
  expect(await idsOf('zeppelin')).toEqual(['other', 'added'])
  expect(await idsOf('zeppelins')).toEqual(['added', 'other'])
})

test('books that come, change and go are searched as they are', async () => {
  const { publications } = server.services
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
  publications.replaceCatalogue(catalogue)
  expect(await count('balloon')).toBe(0)
})
