import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { assembleText, type Paragraph } from '../publishing/assembleText'
import { buildPublication } from '../publishing/buildPublication'
import { blockControls, picturePlaceholder } from '../publishing/blockMarkup'
import type { Publication } from '../publishing/Publication'
import { digest } from '../publishing/storedFile'
import type { Picture } from '../publishing/Work'
import sentences from './sentences.json'

type Language = keyof typeof sentences

const model = join(import.meta.dirname, '../the-tall-chair')
const pictureName = 'octopus'
const idPattern = /^specimen(-markup)?-(en|ar|fr)$/
export const isSpecimen = (id: string): boolean => idPattern.test(id)

const countWords = (markup: string): number => markup.replace(/<[^>]*>/g, ' ').match(/\S+/g)?.length ?? 0

interface Line {
  element: string
  attributes: string
  inner: string
  notes: string
}

/** A line of a sheet holds one element, and its notes behind it. */
function readLine(line: string): Line {
  const [, element = 'p', attributes = '', rest = ''] = /^<(\w+)([^>]*)>(.*)$/s.exec(line) ?? []
  // The text wrapper cannot stand in a list.
  if (['ul', 'ol', 'section'].includes(element)) {
    return { element: 'div', attributes: '', inner: line, notes: '' }
  }
  const closing = `</${element}>`
  const end = element === 'p' ? rest.indexOf(closing) : rest.lastIndexOf(closing)
  return { element, attributes, inner: rest.slice(0, end), notes: rest.slice(end + closing.length) }
}

function toParagraph(line: string, position: number): Paragraph {
  const { element, attributes, inner, notes } = readLine(line)
  const words = countWords(inner)
  const blockId = `s${digest(`${position} ${line}`).slice(0, 9)}`
  return {
    blockId,
    words,
    heading: /header/.test(attributes) ? inner.replace(/<[^>]*>/g, '') : undefined,
    toMarkup({ number, wordsBefore }) {
      const head = `<${element}${attributes} id="para_${number}" data-yrnid="${blockId}"`
      if (element === 'hr') return `${head}>`
      const counts = `data-before="${wordsBefore}" data-words-count="${words}"`
      const content = `${blockControls(number)}<span class="itm-wrap">${inner}</span>`
      return `${head} ${counts}>${content}</${element}>${notes}`
    },
  }
}

/** A short publication that shows each class and mark of one family of book styles once. It is in no catalogue. */
export async function buildSpecimen(id: string): Promise<Publication> {
  const [, markupFamily, name = 'en'] = idPattern.exec(id) ?? []
  const language = name as Language
  const png = await readFile(join(model, 'pictures', `${pictureName}.png`))
  const picture: Picture = { png, width: 320, height: 320 }
  const image = `<img src="${picturePlaceholder(picture)}" data-src="${pictureName}" alt="" width="320" height="320">`
  let said = 0
  const say = (): string => sentences[language][said++ % sentences[language].length] ?? ''
  const sheet = await readFile(
    join(import.meta.dirname, markupFamily ? 'book-markup.txt' : 'first-edition.txt'),
    'utf8',
  )
  const lines = sheet.trim().split('\n')
  const paragraphs = lines.map((line, position) => {
    // The English specimen says what it shows.
    const [, classes] = language === 'en' ? (/class="([^"]*)"/.exec(line) ?? []) : []
    const labelled = classes ? line.replace('§', `${classes}: §`) : line
    return toParagraph(labelled.replace(/§/g, say).replace(/¶/g, image), position)
  })
  if (language === 'en') {
    const foreign = toParagraph(`<p>${sentences.ar.join(' ')}</p>`, lines.length)
    paragraphs.push({ ...foreign, language: 'ar' })
  }
  const info = {
    slug: id,
    title: 'Specimen',
    authors: [{ name: 'Nobody' }],
    language,
    category: 'Ideas',
    genres: [],
    difficulty: 1,
    description: 'Each class and mark of the book styles.',
    shortDescription: 'Each class and mark of the book styles.',
    year: 2025,
    audio: false,
    yrnId: markupFamily && id,
  }
  const cover = await readFile(join(model, 'cover.png'))
  const work = { info, blocks: [], cover, pictures: new Map([[pictureName, picture]]), narration: new Map() }
  return buildPublication(id, work, { ...assembleText(paragraphs), offsets: [] })
}
