import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

type Answer = Record<string, unknown>

let server: StartedBackEnd
let librarian = ''

const address = (path: string, runId = ''): string =>
  `${server.origin}/server/rest/${path}${path.includes('?') ? '&' : '?'}RunId=${runId}`
const get = async <T = Answer>(path: string, runId?: string): Promise<T> =>
  (await fetch(address(path, runId))).json() as Promise<T>
const post = async <T = Answer>(path: string, body: object): Promise<T> => {
  const sent = body instanceof FormData ? body : JSON.stringify(body)
  return (await fetch(address(path, librarian), { method: 'POST', body: sent })).json() as Promise<T>
}

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  librarian = (await createSession(server.services, 'sample-librarian')).runId
}, 60_000)
afterAll(() => server.close())

test('an author whom nobody has written about has an empty record, which readers do not get', async () => {
  const { totalAuthors, authors } = await get<{ totalAuthors: number; authors: Answer[] }>(
    'author/searchWithFilters?filterText=thrale&limit=20&accessStatus=Available',
    librarian,
  )
  expect(totalAuthors).toBe(1)
  expect(authors).toMatchObject([{ _id: 'casimir-thrale', BIO: '', totalBooks: 4 }])
  expect(await get('author/profileBySlug?slug=casimir-thrale')).toEqual({})

  const generated = await post('author/generateAllAIFields', { authorName: 'Casimir Thrale' })
  expect(generated.BIO).toContain('\n')
  expect(await get('author/profileBySlug?slug=casimir-thrale')).toEqual({})
  await post('author/saveAuthor', { ...authors[0], ...generated, image: 'elsewhere.png' })
  expect(await get('author/profileBySlug?slug=casimir-thrale')).toMatchObject({ ...generated, image: '' })
})

test('a picture gets a new name with each upload, and is what its bytes say', async () => {
  const upload = (bytes: string): Promise<Answer> => {
    const form = new FormData()
    form.append(
      'file',
      new Blob([Uint8Array.from(bytes, (letter) => letter.charCodeAt(0))], { type: 'image/png' }),
    )
    form.append('genreId', 'humour')
    return post('genre/uploadGenreImage', form)
  }
  expect(await upload('<svg onload="alert(1)"/>')).toHaveProperty('message')
  const first = await upload('\x89PNG\r\n\x1a\n first')
  const second = await upload('\x89PNG\r\n\x1a\n second')
  const picture = (name: unknown) => fetch(`${server.origin}/server/genre-images/${String(name)}`)
  expect((await picture(first.imageName)).status).toBe(400)
  const shown = await picture(second.imageName)
  expect(shown.headers.get('content-type')).toBe('image/png')
  expect(shown.headers.get('x-content-type-options')).toBe('nosniff')
  expect(await get('genre/profileBySlug?slug=humour')).toMatchObject({ image: second.imageName })
  await fetch(address('genre/deleteGenreImage?genreId=humour', librarian), { method: 'DELETE' })
  expect(await get('genre/profileBySlug?slug=humour')).toMatchObject({ name: 'Humour', image: '' })
})

test('an administrator gets the record of a book before it has texts', async () => {
  expect(await get('booksSeo/getBookById?id=the-night-baker')).toEqual({})
  const record = await get('booksSeo/getBookById?id=the-night-baker', librarian)
  expect(record).toMatchObject({ name: 'The Night Baker', meta: { accessStatus: 'Available' } })
  await post('booksSeo/saveBook', { ...record, aboutAuthor: 'A baker.' })
  expect(await get('booksSeo/getBookById?id=the-night-baker')).toMatchObject({ aboutAuthor: 'A baker.' })
})

test('a report holds no formulas', async () => {
  await post('author/saveAuthor', { _id: 'pim-osterley', shortDescription: '=1+1, "two"' })
  const answer = await fetch(address('author/gatherAuthorsReport', librarian), {
    method: 'POST',
    body: JSON.stringify({ filters: { filterText: 'pim' } }),
  })
  expect(await answer.text()).toContain(`Pim Osterley,pim-osterley,4,"'=1+1, ""two""",0`)
})

test.each([
  ['Casimir Thrale', 'those of collections too'],
  ['Osric Pennifold', 'those about which nobody has decided too'],
])('the books of %s are found and sorted as asked, %s', async (filterAuthor) => {
  const query = new URLSearchParams({
    filterAuthor,
    filterAccessStatus: 'Available',
    filterType: 'books',
    filterLanguage: 'en',
    plainLibraryStructure: 'true',
    sortCategory: 'wordsCount',
    sortOrder: 'desc',
  })
  const { libraryData, booksCount } = await get<{
    libraryData: Record<string, { wordsCount: number }[]>
    booksCount: object
  }>(`publications/searchFilteredBooks?${query}`, librarian)
  const words = Object.values(libraryData)
    .flat()
    .map(({ wordsCount }) => wordsCount)
  expect(words).toHaveLength(4)
  expect(words).toEqual([...words].sort((one, other) => other - one))
  expect(booksCount).toMatchObject({ totalBooksCount: 4 })
})
