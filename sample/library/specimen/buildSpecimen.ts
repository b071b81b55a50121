import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { assembleText, type Paragraph } from '../publishing/assembleText'
import { buildPublication } from '../publishing/buildPublication'
import { createBlockControls, createImagePlaceholder } from '../publishing/createBlockMarkup'
import type { Publication } from '../publishing/Publication'
import { digest } from '../publishing/createStoredFile'
import type { BookImage } from '../publishing/Work'
import sentences from './sentences.json'

type Language = keyof typeof sentences

const exampleFolder = join(import.meta.dirname, '../the-tall-chair')
const imageName = 'octopus'
const idPattern = /^specimen(-markup)?-(en|ar|fr)$/
export const isSpecimen = (id: string): boolean => idPattern.test(id)

const countWords = (markup: string): number => markup.replace(/<[^>]*>/g, ' ').match(/\S+/g)?.length ?? 0

interface TemplateLine {
  element: string
  attributes: string
  content: string
  notes: string
}

/** Splits a line of a template, which has one element and then its footnotes. */
function parseTemplateLine(line: string): TemplateLine {
  const [, element = 'p', attributes = '', rest = ''] = /^<(\w+)([^>]*)>(.*)$/s.exec(line) ?? []
  // These elements can't contain the wrapper around the text, so they get a `<div>` around them.
  if (['ul', 'ol', 'section'].includes(element)) {
    return { element: 'div', attributes: '', content: line, notes: '' }
  }
  const closing = `</${element}>`
  const end = element === 'p' ? rest.indexOf(closing) : rest.lastIndexOf(closing)
  return { element, attributes, content: rest.slice(0, end), notes: rest.slice(end + closing.length) }
}

function toParagraph(line: string, position: number): Paragraph {
  const { element, attributes, content, notes } = parseTemplateLine(line)
  const words = countWords(content)
  const blockId = `s${digest(`${position} ${line}`).slice(0, 9)}`
  return {
    blockId,
    words,
    heading: /header/.test(attributes) ? content.replace(/<[^>]*>/g, '') : undefined,
    toMarkup({ number, wordsBefore }) {
      const openingTag = `<${element}${attributes} id="para_${number}" data-yrnid="${blockId}"`
      if (element === 'hr') return `${openingTag}>`
      const counts = `data-before="${wordsBefore}" data-words-count="${words}"`
      const wrappedContent = `${createBlockControls(number)}<span class="itm-wrap">${content}</span>`
      return `${openingTag} ${counts}>${wrappedContent}</${element}>${notes}`
    },
  }
}

/**
 * Builds a short publication that shows each class of one family of book styles once, to check the styles by eye. The
 * catalogue doesn't list it.
 */
export async function buildSpecimen(id: string): Promise<Publication> {
  const [, markupFamily, name = 'en'] = idPattern.exec(id) ?? []
  const language = name as Language
  const png = await readFile(join(exampleFolder, 'pictures', `${imageName}.png`))
  const image: BookImage = { png, width: 320, height: 320 }
  const imageMarkup = `<img src="${createImagePlaceholder(image)}" data-src="${imageName}" alt="" width="320" height="320">`
  let sentencesCount = 0
  const getNextSentence = (): string =>
    sentences[language][sentencesCount++ % sentences[language].length] ?? ''
  const template = await readFile(
    join(import.meta.dirname, markupFamily ? 'book-markup.txt' : 'without-markup.txt'),
    'utf8',
  )
  // In a template, "§" is replaced by a sentence, and "¶" by an image.
  const lines = template.trim().split('\n')
  const paragraphs = lines.map((line, position) => {
    // The English specimen shows the names of a paragraph's classes before its text.
    const [, classes] = language === 'en' ? (/class="([^"]*)"/.exec(line) ?? []) : []
    const labelledLine = classes ? line.replace('§', `${classes}: §`) : line
    return toParagraph(labelledLine.replace(/§/g, getNextSentence).replace(/¶/g, imageMarkup), position)
  })
  if (language === 'en') {
    const arabicParagraph = toParagraph(`<p>${sentences.ar.join(' ')}</p>`, lines.length)
    paragraphs.push({ ...arabicParagraph, language: 'ar' })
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
  const cover = await readFile(join(exampleFolder, 'cover.png'))
  const work = { info, blocks: [], cover, images: new Map([[imageName, image]]), narration: new Map() }
  return buildPublication(id, work, { ...assembleText(paragraphs), offsets: [] })
}
