/*
 * Checks the published library through requests to a back end that is started once for all tests.
 * The longest test takes the books from the catalogue and reads the `publication.json` of each,
 * whose map leads from plain file names to the published ones. `checkTextRanges` then compares
 * index and text, and returns the markup that `checkWordTimes` needs to compare words, times and
 * audio. The other tests cover refused paths, byte ranges, redirects, text pages, covers and
 * featured books.
 */
import { request } from 'node:http'
import { afterAll, beforeAll, expect, test } from 'vitest'
import deployment from '../../src/core/configuration/sampleDeployment.json'
import type { IndexEntry } from '../library/publishing/assembleText'
import { wordEntrySize } from '../library/publishing/encodeWordTimes'
import type { BookEntry } from '../library/publishing/Publication'
import type { Catalogue } from '../library/publishing/publishLibrary'
import type { FileMap } from '../library/publishing/writePublication'
import { listAllBooks } from './files/listAllBooks'
import { startBackEndForTest, type StartedBackEnd } from './testing/startBackEndForTest'

let server: StartedBackEnd

beforeAll(async () => {
  server = await startBackEndForTest()
}, 60_000)
afterAll(() => server.close())

const get = (path: string, headers?: HeadersInit): Promise<Response> =>
  fetch(`${server.origin}/server/${path}`, { headers })
/**
 * `T` is only asserted: nothing checks at run time that the response has this shape.
 */
const getJson = async <T>(path: string): Promise<T> => (await get(path)).json() as Promise<T>
const getBuffer = async (path: string): Promise<Buffer> => Buffer.from(await (await get(path)).arrayBuffer())

async function getCatalogue(): Promise<Catalogue> {
  const { libraryView } = await getJson<{ libraryView: Catalogue }>(
    'rest/publications/studyGuidesView?fileName=library.json&isEditor=false',
  )
  return libraryView
}
const getBooks = async (): Promise<BookEntry[]> => listAllBooks(await getCatalogue())

/** Returns the stable offsets of each word, calculated from the lengths of the word elements. */
function calculateWordOffsets(markup: string): [start: number, end: number][] {
  const words: [number, number][] = []
  let end = 0
  for (const [, index = '', text = ''] of markup.matchAll(/<span data-wi="(\d+)">([^<]*)<\/span>/g)) {
    // An entity such as `&amp;` stands for one character, so it is replaced by one before
    // counting: `a&amp;b` has length 3.
    const length = text.replace(/&\w+;/g, '.').length
    // A word can consist of several elements with the same index. It keeps the start of the first
    // and takes the end of the last: `ab` and `c` with index 0, then `de` with index 1, give [0,
    // 3] and [3, 5]. Text outside the word elements does not count.
    words[Number(index)] = [words[Number(index)]?.[0] ?? end, end + length]
    end += length
  }
  return words
}

/** Reads the duration in ms from the header of an MP4 file. */
function readDuration(file: Buffer): number {
  // The offsets count from the letters `mvhd` and fit version 0 of this box, with 32-bit fields:
  // the time scale is at 16 and the duration at 20. A duration of 90000 at a scale of 30000 gives
  // 3000 ms.
  const header = file.indexOf('mvhd')
  return (file.readUInt32BE(header + 20) / file.readUInt32BE(header + 16)) * 1000
}

/** Checks that each range of the index contains exactly one paragraph. Returns the markup by paragraph id. */
async function checkTextRanges(id: string, map: FileMap['map']): Promise<Map<string, string>> {
  const index = Object.values(await getJson<Record<string, IndexEntry>>(`files/${id}/${map['index.json']}`))
  const markup = new Map<string, string>()
  let start = 0
  for (const entry of index) {
    // `offset` is the length of a paragraph in bytes, so each start must equal the sum of the
    // lengths before it. This also requires the entries to be in the order of the text.
    expect(entry.start, `${id} ${entry.id}`).toBe(start)
    start += entry.offset
    // The end of a byte range is inclusive. An entry with start 0 and offset 120 requests
    // `bytes=0-119`, and the next entry must start at 120.
    const range = await get(`chunked/${id}/${map['content.html']}`, {
      Range: `bytes=${entry.start}-${start - 1}`,
    })
    expect(range.status).toBe(206)
    const text = await range.text()
    expect(text).toMatch(new RegExp(`^<(\\w+) id="${entry.id}"[^>]*>.*</\\1>(<aside [^>]*>[^<]*</aside>)*$`))
    // The pattern above would also accept further paragraphs between the first tag and the last,
    // so the ids are counted too.
    expect(text.match(/ id="para_/g)).toHaveLength(1)
    markup.set(entry.id, text)
  }
  // The lengths must add up to the size of the file, so that no text follows the last indexed
  // paragraph.
  expect(start, id).toBe((await getBuffer(`files/${id}/${map['content.html']}`)).length)
  return markup
}

/**
 * Checks that each narrated paragraph has the times of all its words, and that its audio is long enough. `wordEntrySize`
 * describes the format of the word times.
 */
async function checkWordTimes(id: string, map: FileMap['map'], markup: Map<string, string>): Promise<void> {
  const narrated = await getJson<{ id: string; offset: [number, number] }[]>(
    `files/${id}/${map['offsetMap.json']}`,
  )
  const wordTimes = await getBuffer(`files/${id}/${map['alignment.dat']}`)
  for (const paragraph of narrated) {
    const words = calculateWordOffsets(markup.get(paragraph.id) ?? '')
    const [start, length] = paragraph.offset
    // These are the byte positions of the entries in the file of word times, one entry for each
    // word.
    const entries = words.map((_, word) => start + word * wordEntrySize)
    // `length` is in bytes, so dividing it by the size of an entry gives the number of words.
    expect(length / wordEntrySize, `${id} ${paragraph.id}`).toBe(words.length)
    // An entry holds the number of its paragraph at byte 0, and the start and end of its word at
    // bytes 2 and 4.
    expect(
      entries.map((entry) => [wordTimes.readInt16BE(entry + 2), wordTimes.readInt16BE(entry + 4)]),
    ).toEqual(words)
    expect(entries.every((entry) => `para_${wordTimes.readInt16BE(entry)}` === paragraph.id)).toBe(true)
    const audio = await getBuffer(`files/${id}/${map[`${paragraph.id}.m4a`]}`)
    // The audio must last longer than the time at byte 10 of the last entry, which is compared in
    // ms.
    expect(readDuration(audio)).toBeGreaterThan(wordTimes.readInt32BE((entries.at(-1) ?? 0) + 10))
  }
}

test('in each book, the index matches the text, and the word times match the text and the audio', async () => {
  const books = await getBooks()
  // The exact number also keeps the loop from passing with an empty list. It has to change when a
  // book is added or removed.
  expect(books.length).toBe(41)
  for (const { id, audio } of books) {
    const { map } = await getJson<FileMap>(`files/${id}/publication.json?_=1`)
    const markup = await checkTextRanges(id, map)
    if (audio) await checkWordTimes(id, map, markup)
  }
}, 60_000)

test.each([
  'files/../package.json',
  'files/%2e%2e/package.json',
  'files/the-tall-chair/..',
  '%2e%2e/package.json',
])('the path %s is refused, because it leads out of the folder', async (path) => {
  // `fetch` would remove ".." from the path.
  const status = await new Promise((resolve, reject) => {
    const { hostname, port } = new URL(server.origin)
    // The path is passed on as text, apart from the host and port, so it reaches the server
    // unchanged.
    request({ hostname, port, path: `/server/${path}` }, ({ statusCode }) => resolve(statusCode))
      .on('error', reject)
      .end()
  })
  expect(status).toBe(400)
})

test.each([
  ['bytes=0-0', 206, 1],
  ['bytes=10-19', 206, 10],
  ['bytes=-5', 206, 5],
  ['bytes=99999999-', 400, undefined],
])('a request with the header "Range: %s" returns status %i', async (range, status, length) => {
  const { map } = await getJson<FileMap>('files/the-tall-chair/publication.json')
  const response = await get(`files/the-tall-chair/${map['para_1.m4a']}`, { Range: range })
  expect(response.status).toBe(status)
  // A refused range has no expected length, so only its status is checked.
  if (length !== undefined) expect((await response.arrayBuffer()).byteLength).toBe(length)
})

test.each([
  ['/the-tall-chair/?uid=7', '/#/the-tall-chair/?uid=7'],
  ['/author/linnet-arkwell', '/#/author/linnet-arkwell/'],
  [encodeURI('/genre/العائلة'), encodeURI('/#/genre/العائلة/')],
])('the shared URL %s redirects to the route %s', async (url, route) => {
  const response = await fetch(server.origin + url, { redirect: 'manual' })
  expect(response.headers.get('location')).toBe(route)
})

test.each([
  ['specimen-ar', undefined],
  ['specimen-markup-fr', 'specimen-markup-fr'],
])('the publication %s can be loaded, but is not in the catalogue', async (id, yrnId) => {
  const { map } = await getJson<FileMap>(`files/${id}/publication.json`)
  // Spreading an undefined `yrnId` adds no key, so this field is not checked for `specimen-ar`.
  expect(await getJson(`files/${id}/${map['meta.json']}`)).toMatchObject({
    fileName: id,
    ...(yrnId && { yrnId }),
  })
  expect((await getBooks()).map((book) => book.id)).not.toContain(id)
})

test.each([
  ['/terms-of-use', 'Terms of Use'],
  ['/privacy/', 'Privacy'],
  ['/server/outside/blog/some-article/', 'with articles about books'],
])('the page %s contains "%s"', async (path, text) => {
  expect(await (await fetch(server.origin + path)).text()).toContain(text)
})

test('the response to an unknown request has status 501, which the client does not treat as a lost connection', async () => {
  expect((await get('rest/unknown/request')).status).toBe(501)
})

test('the cover of a collection is not the cover of one of its books', async () => {
  const collection = Object.values(await getCatalogue())
    .flat()
    .find((entry) => entry.type === 'Collection')!
  const [cover = ''] = Object.values(collection.cover)
  expect((await get(`files/${collection.id}/${cover}`)).status).toBe(200)
  expect(collection.items.flatMap((item) => Object.values(item.cover))).not.toContain(cover)
})

test('the catalogue contains the featured books of both editions', async () => {
  const slugs = (await getBooks()).map(({ slug }) => slug)
  const featured = Object.values(deployment.editions).map(({ featuredBooks }) => featuredBooks)
  // The numbers are the books in each column, one row for each edition.
  expect(featured.map((columns) => columns.map((books) => books.length))).toEqual([
    [4, 3],
    [5, 5],
  ])
  // `flat(2)` removes the levels of editions and columns, which leaves 17 slugs. The catalogue may
  // contain more books, in any order.
  expect(slugs).toEqual(expect.arrayContaining(featured.flat(2).map(({ slug }) => slug)))
})
