import { request } from 'node:http'
import { afterAll, beforeAll, expect, test } from 'vitest'
import deployment from '../../src/core/configuration/sampleDeployment.json'
import type { BookEntry } from '../library/publishing/Publication'
import type { Catalogue } from '../library/publishing/publishLibrary'
import type { FileMap } from '../library/publishing/writePublication'
import type { IndexEntry } from '../library/publishing/assembleText'
import { listAllBooks } from './files/listAllBooks'
import { startBackEndForTest, type StartedBackEnd } from './testing/startBackEndForTest'

const frameSize = 14
let server: StartedBackEnd

beforeAll(async () => {
  server = await startBackEndForTest()
}, 60_000)
afterAll(() => server.close())

const get = (path: string, headers?: HeadersInit): Promise<Response> =>
  fetch(`${server.origin}/server/${path}`, { headers })
const json = async <T>(path: string): Promise<T> => (await get(path)).json() as Promise<T>

async function readCatalogue(): Promise<Catalogue> {
  const { libraryView } = await json<{ libraryView: Catalogue }>(
    'rest/publications/studyGuidesView?fileName=library.json&isEditor=false',
  )
  return libraryView
}
const listBooks = async (): Promise<BookEntry[]> => listAllBooks(await readCatalogue())

/** Offsets of the words, as the lengths of the word spans give them. */
function spanOffsets(markup: string): [number, number][] {
  const words: [number, number][] = []
  let end = 0
  for (const [, index = '', text = ''] of markup.matchAll(/<span data-wi="(\d+)">([^<]*)<\/span>/g)) {
    const length = text.replace(/&\w+;/g, '.').length
    words[Number(index)] = [words[Number(index)]?.[0] ?? end, end + length]
    end += length
  }
  return words
}

/** The length that the file itself names, in ms. */
function soundLength(file: Buffer): number {
  const header = file.indexOf('mvhd')
  return (file.readUInt32BE(header + 20) / file.readUInt32BE(header + 16)) * 1000
}

test('every byte range of a published text is one paragraph, and every voiced one fits to its word times', async () => {
  const books = await listBooks()
  expect(books.length).toBe(41)
  for (const { id, audio } of books) {
    const { map } = await json<FileMap>(`files/${id}/publication.json?_=1`)
    const file = (name: string) => `${id}/${map[name]}`
    const index = Object.values(await json<Record<string, IndexEntry>>(`files/${file('index.json')}`))
    const content = Buffer.from(await (await get(`files/${file('content.html')}`)).arrayBuffer())
    const markup = new Map<string, string>()
    let start = 0
    for (const entry of index) {
      expect(entry.start, `${id} ${entry.id}`).toBe(start)
      start += entry.offset
      const range = await get(`chunked/${file('content.html')}`, {
        Range: `bytes=${entry.start}-${start - 1}`,
      })
      expect(range.status).toBe(206)
      const text = await range.text()
      expect(text).toMatch(
        new RegExp(`^<(\\w+) id="${entry.id}"[^>]*>.*</\\1>(<aside [^>]*>[^<]*</aside>)*$`),
      )
      expect(text.match(/ id="para_/g)).toHaveLength(1)
      markup.set(entry.id, text)
    }
    expect(start, id).toBe(content.length)
    if (!audio) continue

    const voiced = await json<{ id: string; offset: [number, number] }[]>(`files/${file('offsetMap.json')}`)
    const frames = Buffer.from(await (await get(`files/${file('alignment.dat')}`)).arrayBuffer())
    for (const paragraph of voiced) {
      const words = spanOffsets(markup.get(paragraph.id) ?? '')
      const [from, length] = paragraph.offset
      const at = words.map((_, word) => from + word * frameSize)
      expect(length / frameSize, `${id} ${paragraph.id}`).toBe(words.length)
      expect(at.map((frame) => [frames.readInt16BE(frame + 2), frames.readInt16BE(frame + 4)])).toEqual(words)
      expect(at.every((frame) => `para_${frames.readInt16BE(frame)}` === paragraph.id)).toBe(true)
      const sound = Buffer.from(await (await get(`files/${file(`${paragraph.id}.m4a`)}`)).arrayBuffer())
      expect(soundLength(sound)).toBeGreaterThan(frames.readInt32BE((at.at(-1) ?? 0) + 10))
    }
  }
}, 60_000)

test.each([
  'files/../package.json',
  'files/%2e%2e/package.json',
  'files/the-tall-chair/..',
  '%2e%2e/package.json',
])('the path %s leads to no file', async (path) => {
  // Sent as it stands: fetch would tidy the path first.
  const status = await new Promise((resolve, reject) => {
    const { hostname, port } = new URL(server.origin)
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
])('a sound asked for with %s', async (range, status, length) => {
  const { map } = await json<FileMap>('files/the-tall-chair/publication.json')
  const answer = await get(`files/the-tall-chair/${map['para_1.m4a']}`, { Range: range })
  expect(answer.status).toBe(status)
  if (length !== undefined) expect((await answer.arrayBuffer()).byteLength).toBe(length)
})

test.each([
  ['/the-tall-chair/?uid=7', '/#/the-tall-chair/?uid=7'],
  ['/author/linnet-arkwell', '/#/author/linnet-arkwell/'],
  [encodeURI('/genre/العائلة'), encodeURI('/#/genre/العائلة/')],
])('the shared page address %s leads to its place in the client', async (address, place) => {
  const answer = await fetch(server.origin + address, { redirect: 'manual' })
  expect(answer.headers.get('location')).toBe(place)
})

test.each([
  ['specimen-ar', undefined],
  ['specimen-markup-fr', 'specimen-markup-fr'],
])('%s is served, but listed nowhere', async (id, yrnId) => {
  const { map } = await json<FileMap>(`files/${id}/publication.json`)
  expect(await json(`files/${id}/${map['meta.json']}`)).toMatchObject({
    fileName: id,
    ...(yrnId && { yrnId }),
  })
  expect((await listBooks()).map((book) => book.id)).not.toContain(id)
})

test.each([
  ['/terms-of-use', 'Terms of Use'],
  ['/privacy/', 'Privacy'],
  ['/server/outside/blog/some-article/', 'with articles about books'],
])('%s is a page of the deployment', async (path, text) => {
  expect(await (await fetch(server.origin + path)).text()).toContain(text)
})

test('what nobody answers yet is no lost connection', async () => {
  expect((await get('rest/nobody/knows')).status).toBe(501)
})

test('a collection has a cover of its own', async () => {
  const collection = Object.values(await readCatalogue())
    .flat()
    .find((entry) => entry.type === 'Collection')!
  const [cover = ''] = Object.values(collection.cover)
  expect((await get(`files/${collection.id}/${cover}`)).status).toBe(200)
  expect(collection.items.flatMap((item) => Object.values(item.cover))).not.toContain(cover)
})

test('the books that both editions feature are in the catalogue', async () => {
  const slugs = (await listBooks()).map(({ slug }) => slug)
  const featured = Object.values(deployment.editions).map(({ featuredBooks }) => featuredBooks)
  expect(featured.map((columns) => columns.map((books) => books.length))).toEqual([
    [4, 3],
    [5, 5],
  ])
  expect(slugs).toEqual(expect.arrayContaining(featured.flat(2).map(({ slug }) => slug)))
})
