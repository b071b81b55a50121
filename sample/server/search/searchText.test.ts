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

interface SearchResponse {
  totalResults: number
  books: number
  query: { standAloneWords: string[]; quotes: string[] }
  passages: FoundPassage[]
  results: (SearchResponse & { publicationId: string; title: string })[]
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

async function search(request: Record<string, unknown>): Promise<SearchResponse> {
  const query = new URLSearchParams(
    Object.entries(request).map(([name, value]) => [
      name,
      typeof value === 'string' ? value : JSON.stringify(value),
    ]),
  )
  const response = await fetch(`${server.origin}/server/rest/publications/searchText?${query}`)
  expect(response.status).toBe(200)
  return response.json() as Promise<SearchResponse>
}

const getMarkedWords = ({ text, marks }: FoundPassage): string[] =>
  marks.map(([start, end]) => text.slice(start, end))

test('the paragraphs that the search reads have as many words as the index of their book says', async () => {
  const { publications } = server.services
  let paragraphCount = 0
  for (const { id } of listAllBooks(publications.getCatalogue())) {
    const readJson = async (name: string) => JSON.parse(String(await publications.read(id, name))) as unknown
    const { map } = (await readJson(fileMapName)) as FileMap
    const index = Object.values((await readJson(map['index.json'] ?? '')) as Record<string, IndexEntry>)
    const paragraphs = await readPublishedParagraphs(publications, id)
    const wordCounts = paragraphs.map(({ text }) => text.split(/\s+/).filter(Boolean).length)
    expect(wordCounts, id).toEqual(index.map((entry) => entry.words))
    paragraphCount += wordCounts.length
  }
  expect(paragraphCount).toBeGreaterThan(800)
})

test.each([
  { text: 'umbrellas', passages: 8, books: 4 },
  { text: 'all right', passages: 4, books: 3 },
  { text: '"all right"', passages: 1, books: 1, quotes: ['all right'] },
  { text: 'creme caramel', passages: 1, books: 1, marked: ['Crème', 'Caramel'] },
  { text: 'herring', passages: 6, books: 1, marked: ['herring'] },
  { text: 'ليمون', passages: 4, books: 1 },
  { text: 'لَيْمُون', passages: 4, books: 1 },
  { text: 'STRASSE', language: 'de', passages: 1, books: 1, marked: ['Straße'] },
  { text: 'ЛОДКИ', passages: 3, books: 1 },
  { text: '(.*', passages: 0, books: 0 },
  { text: '<b>', passages: 0, books: 0 },
])(
  'searching the library for $text returns $passages passages from $books books',
  async ({ text, language = 'en', passages, books, quotes, marked }) => {
    const response = await search({ text, language })
    expect(response).toMatchObject({ totalResults: passages, books })
    if (quotes) expect(response.results[0]?.query.quotes).toEqual(quotes)
    if (marked) expect(getMarkedWords(response.results[0]?.passages[0] as FoundPassage)).toEqual(marked)
  },
)

test('searching a book returns all passages in their order, with all forms of the word', async () => {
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
  const page = await search({ publicationId: 'the-tall-chair', text: 'climbing', from: 3 })
  expect(page.passages.map(({ paraId }) => paraId)).toEqual(passages.slice(3).map(({ paraId }) => paraId))
  expect(getMarkedWords(page.passages[0] as FoundPassage)[0]).toMatch(/^climb/i)
})

test('a phrase in quotation marks is only found where its words follow each other', async () => {
  const { results } = await search({ text: '"all right"', language: 'en' })
  expect(results[0]?.passages[0]).toMatchObject({ publicationId: 'the-tall-chair', paraId: 'para_252' })
})

const publishBook = async (text: string, id = 'added') =>
  server.services.publications.add(
    await generateBook(0, 0, 1, { id, category: 'Ideas', genres: ['Essay'], text }),
    true,
  )

test('searching for an English word finds only this word and its possessive', async () => {
  const texts = ['Some news.', 'A new hat.', 'It’s late.', 'It rains.', 'You can’t.', 'Don’t go.']
  await publishBook([...texts, 'Nora’s herring.', 'Nora saw her.'].join('\n\n'))
  const findText = async (text: string) => {
    const { passages } = await search({ publicationId: 'added', text, from: 0 })
    return passages.map((passage) => passage.text).join(' ')
  }
  expect(await findText('news')).toBe('Some news.')
  expect(await findText("it's")).toBe('It’s late.')
  expect(await findText('don’t')).toBe('Don’t go.')
  expect(await findText("Nora's")).toBe('Nora’s herring.')
  expect(await findText('nora')).toBe('Nora’s herring. Nora saw her.')
  expect(await findText('her')).toBe('Nora saw her.')
})

test('books that contain the exact word come before books with another form of it', async () => {
  await publishBook('Zeppelins, zeppelins, zeppelins.')
  await publishBook('Nobody in the whole town had ever seen a zeppelin before that day.', 'other')
  const findBookIds = async (text: string) =>
    (await search({ text, language: 'en' })).results.map(({ publicationId }) => publicationId)
  expect(await findBookIds('zeppelin')).toEqual(['other', 'added'])
  expect(await findBookIds('zeppelins')).toEqual(['added', 'other'])
})

test('a search uses the current catalogue after a book was added, changed or removed', async () => {
  const { publications } = server.services
  const countResults = async (text: string, categories: object[] = []) =>
    (await search({ text, language: 'en', categories })).totalResults

  await publishBook('A zeppelin well-known to all.')
  expect(await countResults('zeppelins')).toBe(1)
  const { results } = await search({ text: 'known', language: 'en' })
  const added = results.find(({ publicationId }) => publicationId === 'added')
  expect(added?.query.standAloneWords).toEqual(['well-known'])
  expect(await countResults('zeppelins', [{ name: 'ideas', genres: [] }])).toBe(1)
  expect(await countResults('zeppelins', [{ name: 'ideas', genres: ['Humour'] }])).toBe(0)
  expect(await countResults('zeppelins', [{ name: 'short-stories', genres: [] }])).toBe(0)

  await publishBook('A balloon.')
  expect([await countResults('zeppelin'), await countResults('balloon')]).toEqual([0, 1])
  publications.replaceCatalogue(catalogue)
  expect(await countResults('balloon')).toBe(0)
})
