import { escapeAttribute, escapeText, toPlainText, toWordMarkup } from './markedText'
import type { Block, BlockKind, BookImage } from './Work'

export interface BlockContext {
  number: number
  blockId: string
  words: number
  /** Words of the blocks before this one. */
  wordsBefore: number
  isFirst: boolean
  isLast: boolean
}

const elements: Record<BlockKind, { element: string; className?: string }> = {
  chapter: { element: 'h2', className: 'header' },
  section: { element: 'h3', className: 'subhead' },
  paragraph: { element: 'p' },
  verse: { element: 'p', className: 'zv-verse' },
  image: { element: 'p', className: 'zv-illustration' },
}

const innerClasses: Partial<Record<BlockKind, string[]>> = {
  chapter: ['chapter-text', 'chapter-title'],
  section: ['chapter-title'],
  verse: ['poem-line'],
}

const formatAttributes = (values: Record<string, string | number | false | undefined>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== false)
    .map(([name, value]) => ` ${name}="${escapeAttribute(String(value))}"`)
    .join('')

/** Returns the URL of an empty image of the same size. It reserves the space until the real image has loaded. */
export function createImagePlaceholder({ width, height }: BookImage): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}

/** Returns the markup for a block's number and its play button. */
export const createBlockControls = (number: number): string =>
  `<span class="block-num" data-id="${number}"></span>` +
  '<span class="block-pb"><span class="block-pb is-animated"></span></span>'

/** Returns the markup of a block and its footnotes, as the text file of a publication contains it. */
export function createBlockMarkup(
  block: Block,
  context: BlockContext,
  images: Map<string, BookImage>,
): string {
  const { element, className } = elements[block.kind]
  const image = block.imageName === undefined ? undefined : images.get(block.imageName)
  const classes = [
    className,
    context.isFirst && 'paragraph-first',
    context.isLast && 'paragraph-last',
  ].filter(Boolean)
  const getNoteId = (label: string): string => `note_${context.number}_${label}`
  const createNoteMark = (label: string): string =>
    `<a${formatAttributes({ href: `#${getNoteId(label)}`, 'epub:type': 'noteref', 'data-fnid': label, 'data-meta': '' })}></a>`

  const elementAttributes = formatAttributes({
    id: `para_${context.number}`,
    class: classes.join(' ') || undefined,
    'data-yrnid': context.blockId,
    'data-chapter': block.kind === 'chapter' && context.blockId,
    'data-before': !image && context.wordsBefore,
    'data-words-count': !image && context.words,
    'data-ww': '',
  })
  const content = image
    ? `<img${formatAttributes({
        src: createImagePlaceholder(image),
        'data-src': block.imageName,
        alt: block.text,
        width: image.width,
        height: image.height,
      })}>`
    : (innerClasses[block.kind] ?? []).reduceRight(
        (inner, name) => `<span class="${name}">${inner}</span>`,
        toWordMarkup(block.text, createNoteMark),
      )
  const notes = block.notes.map(
    ({ label, text }) =>
      `<aside${formatAttributes({ id: getNoteId(label), 'epub:type': 'footnote', 'data-fnid': label })}>` +
      `${escapeText(toPlainText(text))}</aside>`,
  )
  return `<${element}${elementAttributes}>${createBlockControls(context.number)}<span class="itm-wrap">${content}</span></${element}>${notes.join('')}`
}
