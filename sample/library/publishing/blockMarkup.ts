import { escapeAttribute, escapeText, plainText, wordMarkup } from './markedText'
import type { Block, BlockKind, Picture } from './Work'

export interface BlockPlace {
  number: number
  blockId: string
  words: number
  /** Words of the blocks before this one. */
  wordsBefore: number
  isFirst: boolean
  isLast: boolean
}

const looks: Record<BlockKind, { element: string; className?: string }> = {
  chapter: { element: 'h2', className: 'header' },
  section: { element: 'h3', className: 'subhead' },
  paragraph: { element: 'p' },
  verse: { element: 'p', className: 'zv-verse' },
  picture: { element: 'p', className: 'zv-illustration' },
}

const innerClasses: Partial<Record<BlockKind, string[]>> = {
  chapter: ['chapter-text', 'chapter-title'],
  section: ['chapter-title'],
  verse: ['poem-line'],
}

const attributes = (values: Record<string, string | number | false | undefined>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== false)
    .map(([name, value]) => ` ${name}="${escapeAttribute(String(value))}"`)
    .join('')

/** An empty picture of the same shape: the page keeps the room until the real one is loaded. */
export function picturePlaceholder({ width, height }: Picture): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}

/** The number of a block, and the place of its play button. */
export const blockControls = (number: number): string =>
  `<span class="block-num" data-id="${number}"></span>` +
  '<span class="block-pb"><span class="block-pb is-animated"></span></span>'

/** The markup of one block with its notes, as it stands in the text of a publication. */
export function blockMarkup(block: Block, place: BlockPlace, pictures: Map<string, Picture>): string {
  const { element, className } = looks[block.kind]
  const picture = block.picture === undefined ? undefined : pictures.get(block.picture)
  const classes = [className, place.isFirst && 'paragraph-first', place.isLast && 'paragraph-last'].filter(
    Boolean,
  )
  const noteId = (label: string): string => `note_${place.number}_${label}`
  const noteMark = (label: string): string =>
    `<a${attributes({ href: `#${noteId(label)}`, 'epub:type': 'noteref', 'data-fnid': label, 'data-meta': '' })}></a>`

  const head = attributes({
    id: `para_${place.number}`,
    class: classes.join(' ') || undefined,
    'data-yrnid': place.blockId,
    'data-chapter': block.kind === 'chapter' && place.blockId,
    'data-before': !picture && place.wordsBefore,
    'data-words-count': !picture && place.words,
    'data-ww': '',
  })
  const content = picture
    ? `<img${attributes({
        src: picturePlaceholder(picture),
        'data-src': block.picture,
        alt: block.text,
        width: picture.width,
        height: picture.height,
      })}>`
    : (innerClasses[block.kind] ?? []).reduceRight(
        (inner, name) => `<span class="${name}">${inner}</span>`,
        wordMarkup(block.text, noteMark),
      )
  const notes = block.notes.map(
    ({ label, text }) =>
      `<aside${attributes({ id: noteId(label), 'epub:type': 'footnote', 'data-fnid': label })}>` +
      `${escapeText(plainText(text))}</aside>`,
  )
  return `<${element}${head}>${blockControls(place.number)}<span class="itm-wrap">${content}</span></${element}>${notes.join('')}`
}
