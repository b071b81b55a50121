import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { summarizeCompilation } from '@/data/documents/summarizeCompilation'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { escapeText } from '../../library/publishing/markedText'
import type { BookEntry } from '../../library/publishing/Publication'
import { type FileMap, fileMapName } from '../../library/publishing/writePublication'
import { listAllBooks } from '../files/listAllBooks'
import type { Publications } from '../files/Publications'
import { readSourceParagraphs, type SourceParagraph } from './readSourceParagraphs'

/** A compilation, followed by its items. */
type CompilationDocuments = [CompilationDocument, ...CompilationItemDocument[]]
type ItemFields = Partial<CompilationItemDocument>
/** By paragraph number: when each word is spoken, in ms. */
type WordTimes = Record<string, { words: [start: number, end: number][] }>

interface SourceBook {
  book: BookEntry
  paragraphs: SourceParagraph[]
  /** Empty if the book has no narration. */
  wordTimes: WordTimes
  files: FileMap['map']
}

const createdAt = Date.UTC(2025, 8, 1, 18)

async function readSourceBook(publications: Publications, id: string): Promise<SourceBook> {
  const book = listAllBooks(publications.getCatalogue()).find((entry) => entry.id === id)
  const map = await publications.read(id, fileMapName)
  if (!book || !map) throw new Error(`The sample book "${id}" was not found.`)
  const wordTimesPath = resolve(import.meta.dirname, '../../library', id, 'narration/words.json')
  return {
    book,
    paragraphs: readSourceParagraphs(id, publications.getPublishedTexts(id)),
    wordTimes: book.audio ? (JSON.parse(readFileSync(wordTimesPath, 'utf8')) as WordTimes) : {},
    files: (JSON.parse(map.toString()) as FileMap).map,
  }
}

/** Creates an excerpt with a whole paragraph, or with its words from `firstWord` up to but not including `endWord`. */
function createExcerpt(
  { book, paragraphs, wordTimes, files }: SourceBook,
  paragraphIndex: number,
  firstWord = 0,
  endWord = Infinity,
): ItemFields {
  const { number, blockId, text, words } = paragraphs[paragraphIndex] as SourceParagraph
  const excerptWords = words.slice(firstWord, endWord)
  const [start, end] = [excerptWords[0]?.[0] ?? 0, excerptWords.at(-1)?.[1] ?? 0]
  const location = `${number}.${start}.${end}`
  const times = wordTimes[number]?.words.slice(firstWord, endWord)
  // The text of the excerpt begins with its first word, so the positions of the words are relative to that.
  const wordLocators = excerptWords.map(
    ([wordStart, wordEnd]) => `${number}.${wordStart - start}.${wordEnd - start}`,
  )
  return {
    type: 'Selection',
    locator: location,
    location,
    audio: times ? `/server/files/${book.id}/${String(files[`para_${number}.m4a`])}` : '',
    content: `<span class="itm-wrap">${escapeText(text.split(/\s+/).slice(firstWord, endWord).join(' '))}</span>`,
    wordsCount: excerptWords.length,
    language: book.language,
    alignment: times ? [times, wordLocators] : [],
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

const createHeading = (title: string): ItemFields => ({ type: 'Section', title })

function createCompilation(
  name: string,
  fields: Pick<CompilationDocument, 'title' | 'description' | 'default' | 'coverFileName'>,
  contents: ItemFields[],
): CompilationDocuments {
  const id = `compilation-${name}`
  const times = { createdAt, modifiedAt: createdAt }
  const items = contents.map(({ type = 'Selection', ...item }, index): CompilationItemDocument => {
    const prefix = type === 'Section' ? 'compitem-section' : 'compitem'
    return { ...item, _id: `${prefix}-${name}-${index}`, type, compilationId: id, ...times }
  })
  const compilation: CompilationDocument = {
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
  return [compilation, ...items]
}

/** Creates one compilation without narration, and one with several narrators and languages. */
export async function createSampleCompilations(
  publications: Publications,
): Promise<CompilationDocuments[number][]> {
  const [novella, poem, tale] = await Promise.all(
    ['the-tall-chair', 'the-night-baker', 'shajara-bayna-baytayn'].map((id) =>
      readSourceBook(publications, id),
    ),
  )
  if (!novella || !poem || !tale) return []
  const withoutNarration = { ...novella, wordTimes: {} }
  return [
    ...createCompilation(
      'loft',
      { title: 'Things said in the loft', description: '' },
      [10, 11, 12, 13, 14, 15].map((index) => createExcerpt(withoutNarration, index)),
    ),
    ...createCompilation(
      'harbour',
      {
        title: 'The harbour',
        description: 'What people say before work.',
        coverFileName: 'harbour-lights.svg',
      },
      [
        createHeading('Mornings'),
        createExcerpt(novella, 1),
        createExcerpt(novella, 6, 8, 30),
        createExcerpt(poem, 4),
        createHeading('Neighbours'),
        createExcerpt(tale, 2),
        createExcerpt(novella, 8),
      ],
    ),
  ]
}

/** Creates a compilation that all users see, including guests. */
export async function createDefaultCompilation(publications: Publications): Promise<CompilationDocuments> {
  const poem = await readSourceBook(publications, 'the-night-baker')
  const fields = { title: 'Bread at night', description: 'A poem in pieces.', default: true }
  return createCompilation('bread-at-night', fields, [
    createHeading('The window'),
    ...[1, 2, 3, 4].map((index) => createExcerpt(poem, index)),
  ])
}

/** Creates a compilation of `count` narrated excerpts, which alternate between two books. */
export async function createLongCompilation(
  publications: Publications,
  { title, count }: { title: string; count: number },
): Promise<CompilationDocuments> {
  const books = await Promise.all(
    ['the-tall-chair', 'the-night-baker'].map((id) => readSourceBook(publications, id)),
  )
  const sources = books.map((book) => ({
    book,
    narratedIndexes: book.paragraphs.flatMap(({ number }, index) => (book.wordTimes[number] ? [index] : [])),
  }))
  const excerpts = Array.from({ length: count }, (_, index) => {
    const { book, narratedIndexes } = sources[index % sources.length] as (typeof sources)[number]
    const round = Math.floor(index / sources.length)
    const paragraphIndex = narratedIndexes[round % narratedIndexes.length] as number
    const isLong = (book.paragraphs[paragraphIndex]?.words.length ?? 0) > 8
    // Every third excerpt starts in the middle of its paragraph.
    return createExcerpt(book, paragraphIndex, index % 3 === 2 && isLong ? 4 : 0)
  })
  return createCompilation(`long-${count}`, { title, description: '' }, excerpts)
}
