import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { summarizeCompilation } from '@/data/documents/summarizeCompilation'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import type { BookEntry } from '../../library/publishing/Publication'
import { escapeText } from '../../library/publishing/markedText'
import { type FileMap, fileMapName } from '../../library/publishing/writePublication'
import { listAllBooks } from '../files/listAllBooks'
import type { Publications } from '../files/Publications'
import { type SourceParagraph, readSourceParagraphs } from './readSourceParagraphs'

type Documents = [CompilationDocument, ...CompilationItemDocument[]]
type Item = Partial<CompilationItemDocument>
type WordTimes = Record<string, { words: [start: number, end: number][] }>

interface Source {
  book: BookEntry
  paragraphs: SourceParagraph[]
  times: WordTimes
  files: FileMap['map']
}

const firstDay = Date.UTC(2025, 8, 1, 18)

async function openSource(publications: Publications, id: string): Promise<Source> {
  const book = listAllBooks(publications.getCatalogue()).find((entry) => entry.id === id)
  const map = await publications.read(id, fileMapName)
  if (!book || !map) throw new Error(`There is no book ${id}.`)
  const narration = resolve(import.meta.dirname, '../../library', id, 'narration/words.json')
  return {
    book,
    paragraphs: readSourceParagraphs(id),
    times: book.audio ? (JSON.parse(readFileSync(narration, 'utf8')) as WordTimes) : {},
    files: (JSON.parse(map.toString()) as FileMap).map,
  }
}

/** The words of a paragraph from one to another, the end not included, with the sound in which they are spoken. */
function excerpt({ book, paragraphs, times, files }: Source, place: number, from = 0, to = Infinity): Item {
  const { number, blockId, text, words } = paragraphs[place] as SourceParagraph
  const cut = words.slice(from, to)
  const [start, end] = [cut[0]?.[0] ?? 0, cut.at(-1)?.[1] ?? 0]
  const location = `${number}.${start}.${end}`
  const spoken = times[number]?.words.slice(from, to)
  return {
    type: 'Selection',
    locator: location,
    location,
    audio: spoken ? `/server/files/${book.id}/${String(files[`para_${number}.m4a`])}` : '',
    content: `<span class="itm-wrap">${escapeText(text.split(/\s+/).slice(from, to).join(' '))}</span>`,
    wordsCount: cut.length,
    language: book.language,
    alignment: spoken ? [spoken, cut.map(([a, b]) => `${number}.${a - start}.${b - start}`)] : [],
    blockId,
    publication: {
      id: book.id,
      locator: `para_${number}`,
      paraNum: String(number),
      name: book.name,
      slug: book.slug,
      author: book.author,
    },
  }
}

const heading = (title: string): Item => ({ type: 'Section', title })

function compilation(
  name: string,
  fields: Pick<CompilationDocument, 'title' | 'description' | 'default' | 'coverFileName'>,
  contents: Item[],
): Documents {
  const id = `compilation-${name}`
  const times = { createdAt: firstDay, modifiedAt: firstDay }
  const items = contents.map(({ type = 'Selection', ...item }, index): CompilationItemDocument => {
    const prefix = type === 'Section' ? 'compitem-section' : 'compitem'
    return { ...item, _id: `${prefix}-${name}-${index}`, type, compilationId: id, ...times }
  })
  const whole: CompilationDocument = {
    _id: id,
    type: 'Compilation',
    ...fields,
    items: items.map(({ _id }) => _id),
    ...summarizeCompilation(items),
    selectionsCount: items.length,
    slug: name,
    language: 'common',
    ...times,
  }
  return [whole, ...items]
}

/** Silent ones, and ones with several voices and languages. */
export async function createSampleCompilations(publications: Publications): Promise<Documents[number][]> {
  const [novella, poem, tale] = await Promise.all(
    ['the-tall-chair', 'the-night-baker', 'shajara-bayna-baytayn'].map((id) => openSource(publications, id)),
  )
  if (!novella || !poem || !tale) return []
  const silent = { ...novella, times: {} }
  const harbour = [
    heading('Mornings'),
    excerpt(novella, 1),
    excerpt(novella, 6, 8, 30),
    excerpt(poem, 4),
    heading('Neighbours'),
    excerpt(tale, 2),
    excerpt(novella, 8),
  ]
  return [
    ...compilation(
      'loft',
      { title: 'Things said in the loft', description: '' },
      [10, 11, 12, 13, 14, 15].map((place) => excerpt(silent, place)),
    ),
    ...compilation(
      'harbour',
      {
        title: 'The harbour',
        description: 'What people say before work.',
        coverFileName: 'harbour-lights.svg',
      },
      harbour,
    ),
  ]
}

/** What everybody sees, guests too. */
export async function createDefaultCompilation(publications: Publications): Promise<Documents> {
  const poem = await openSource(publications, 'the-night-baker')
  const fields = { title: 'Bread at night', description: 'A poem in pieces.', default: true }
  return compilation('bread-at-night', fields, [
    heading('The window'),
    ...[1, 2, 3, 4].map((place) => excerpt(poem, place)),
  ])
}

export async function createLongCompilation(
  publications: Publications,
  { title, count }: { title: string; count: number },
): Promise<Documents> {
  const sources = await Promise.all(
    ['the-tall-chair', 'the-night-baker'].map((id) => openSource(publications, id)),
  )
  const spoken = sources.map((source) => ({
    source,
    places: source.paragraphs.flatMap(({ number }, place) => (source.times[number] ? [place] : [])),
  }))
  const contents = Array.from({ length: count }, (_, index) => {
    const { source, places } = spoken[index % spoken.length] as (typeof spoken)[number]
    const place = places[Math.floor(index / spoken.length) % places.length] as number
    // Some begin in the middle of their paragraph.
    const isCut = index % 3 === 2 && (source.paragraphs[place]?.words.length ?? 0) > 8
    return excerpt(source, place, isCut ? 4 : 0)
  })
  return compilation(`long-${count}`, { title, description: '' }, contents)
}
