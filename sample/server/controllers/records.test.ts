/*
 * Tests the records of authors, genres and books over HTTP: who receives them, how saving changes
 * them, and how they are searched and exported. One back end and one administrator session serve
 * all tests. `post` sends its requests as the administrator, while `get` has no session unless it
 * is given a run id, so a plain `get` shows what other people receive. Saved texts and images
 * remain for later tests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

type Fields = Record<string, unknown>

let server: StartedBackEnd
let administratorRunId = ''

/**
 * Some paths already contain a query, so the run id is then added with '&'. Without a run id the
 * parameter is empty.
 */
const buildUrl = (path: string, runId = ''): string =>
  `${server.origin}/server/rest/${path}${path.includes('?') ? '&' : '?'}RunId=${runId}`
const get = async <T = Fields>(path: string, runId?: string): Promise<T> =>
  (await fetch(buildUrl(path, runId))).json() as Promise<T>
const post = async <T = Fields>(path: string, body: object): Promise<T> => {
  // A form is passed on unchanged, so that `fetch` can set the multipart content type with its
  // boundary.
  const encoded = body instanceof FormData ? body : JSON.stringify(body)
  return (
    await fetch(buildUrl(path, administratorRunId), { method: 'POST', body: encoded })
  ).json() as Promise<T>
}

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  administratorRunId = (await createSession(server.services, 'sample-librarian')).runId
}, 60_000)
afterAll(() => server.close())

test("other users see an author's profile only after an administrator has saved the texts of the profile", async () => {
  const { totalAuthors, authors } = await get<{ totalAuthors: number; authors: Fields[] }>(
    'author/searchWithFilters?filterText=thrale&limit=20&accessStatus=Available',
    administratorRunId,
  )
  expect(totalAuthors).toBe(1)
  // The administrator already finds the author, with an empty text, while others get an empty
  // object below.
  expect(authors).toMatchObject([{ _id: 'casimir-thrale', BIO: '', totalBooks: 4 }])
  expect(await get('author/profileBySlug?slug=casimir-thrale')).toEqual({})

  const generated = await post('author/generateAllAIFields', { authorName: 'Casimir Thrale' })
  expect(generated.BIO).toContain('\n')
  // Generating texts only returns them. The profile stays hidden until they are saved.
  expect(await get('author/profileBySlug?slug=casimir-thrale')).toEqual({})
  // The generated texts come later in the object and so replace the empty ones. The image sent
  // here is not adopted, as the empty `image` below shows.
  await post('author/saveAuthor', { ...authors[0], ...generated, image: 'elsewhere.png' })
  expect(await get('author/profileBySlug?slug=casimir-thrale')).toMatchObject({ ...generated, image: '' })
})

test('an SVG file is refused as the image of a genre, and a new image replaces the previous one', async () => {
  const upload = (bytes: string): Promise<Fields> => {
    const form = new FormData()
    form.append(
      'file',
      new Blob([Uint8Array.from(bytes, (character) => character.charCodeAt(0))], { type: 'image/png' }),
    )
    form.append('genreId', 'humour')
    return post('genre/uploadGenreImage', form)
  }
  // The form declares this file as a PNG too, so the refusal has to come from its content.
  expect(await upload('<svg onload="alert(1)"/>')).toHaveProperty('message')
  // Both files start with the PNG signature, and the text after it makes them differ.
  const first = await upload('\x89PNG\r\n\x1a\n first')
  const second = await upload('\x89PNG\r\n\x1a\n second')
  const fetchImage = (name: unknown) => fetch(`${server.origin}/server/genre-images/${String(name)}`)
  // The first image is no longer served once the second has replaced it.
  expect((await fetchImage(first.imageName)).status).toBe(400)
  const image = await fetchImage(second.imageName)
  expect(image.headers.get('content-type')).toBe('image/png')
  // This header keeps browsers from guessing another type from the content.
  expect(image.headers.get('x-content-type-options')).toBe('nosniff')
  expect(await get('genre/profileBySlug?slug=humour')).toMatchObject({ image: second.imageName })
  await fetch(buildUrl('genre/deleteGenreImage?genreId=humour', administratorRunId), { method: 'DELETE' })
  // Deleting the image leaves the rest of the genre's profile in place.
  expect(await get('genre/profileBySlug?slug=humour')).toMatchObject({ name: 'Humour', image: '' })
})

test('only administrators receive the record of a book that has no description', async () => {
  expect(await get('booksSeo/getBookById?id=the-night-baker')).toEqual({})
  const record = await get('booksSeo/getBookById?id=the-night-baker', administratorRunId)
  expect(record).toMatchObject({ name: 'The Night Baker', meta: { accessStatus: 'Available' } })
  // Saving the record with a description is what makes it visible without a session.
  await post('booksSeo/saveBook', { ...record, aboutAuthor: 'A baker.' })
  expect(await get('booksSeo/getBookById?id=the-night-baker')).toMatchObject({ aboutAuthor: 'A baker.' })
})

test('a text that starts with "=" does not become a formula in an exported CSV file', async () => {
  await post('author/saveAuthor', { _id: 'pim-osterley', shortDescription: '=1+1, "two"' })
  const response = await fetch(buildUrl('author/gatherAuthorsReport', administratorRunId), {
    method: 'POST',
    body: JSON.stringify({ filters: { filterText: 'pim' } }),
  })
  // The apostrophe makes a spreadsheet read the cell as text. The cell is in quotation marks
  // because it contains a comma, and the quotation marks inside it are doubled.
  expect(await response.text()).toContain(`Pim Osterley,pim-osterley,4,"'=1+1, ""two""",0`)
})

test.each([
  ['with books in collections', 'Casimir Thrale'],
  ['with books that have the default status', 'Osric Pennifold'],
])('searching for an author %s finds all available books, sorted by length', async (_title, filterAuthor) => {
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
  }>(`publications/searchFilteredBooks?${query}`, administratorRunId)
  // The result groups books under several keys, so the lists are joined before their order is
  // checked.
  const wordCounts = Object.values(libraryData)
    .flat()
    .map(({ wordsCount }) => wordsCount)
  expect(wordCounts).toHaveLength(4)
  // Sorting a copy matters, because `sort` changes its array and would otherwise compare it with
  // itself.
  expect(wordCounts).toEqual([...wordCounts].sort((one, other) => other - one))
  expect(booksCount).toMatchObject({ totalBooksCount: 4 })
})
