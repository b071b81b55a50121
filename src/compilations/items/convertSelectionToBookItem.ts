import { type ExcerptItem, type ExcerptOrSection, isSection } from '@/compilations/items/ExcerptOrSection'
import { getIconUrl, type IconName } from '@/controls/icons/icons'
import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import { escapeText, type SafeMarkup } from '@/core/SafeMarkup'
import { getDirection } from '@/core/utilities/writingDirection'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

// The reader shows a compilation like a book. For this, each excerpt or section is converted to a paragraph, with the
// same markup as in books.

const logger = getLogger('CompilationsService')

/** The element that contains the text of a paragraph, without its number and buttons. */
const wrappedTextPattern = /<span class="itm-wrap">.*<\/span>/

const createIconMarkup = (name: IconName, classes: string): string =>
  `<svg class="svg-ico ${classes}" viewBox="0 0 24 24" aria-hidden="true"><use href="${getIconUrl(name)}" xlink:href="${getIconUrl(name)}"></use></svg>`

const bookIcon = createIconMarkup('ico-book-new', 'ico-book-new')
const arrowIcon = createIconMarkup('ico-arrow-front-long', 'ico-arrow-front-long')

/** Returns the part of the content that is in an "itm-wrap" element. If there is none, wraps the whole content. */
function getWrappedContent(content: SafeMarkup): string {
  const text = wrappedTextPattern.exec(content)?.[0]
  if (text !== undefined) return text
  logger.warn(
    `Does not match compilation content by pattern ${wrappedTextPattern.source} set selection.content as default`,
  )
  return `<span class="itm-wrap">${content}</span>`
}

/** Returns the markup of the link to the book from which the excerpt was taken, or "" if the book is unknown. */
function createBookLinkMarkup({ publication, locator, blockId }: ExcerptItem): string {
  // In `publication`, the field `locator` contains a paragraph id. The range of the excerpt is `item.locator`.
  const { slug, id = '', locator: paraId = '', author, name = '' } = publication
  if (!slug && !id) return ''
  const selection = locator ? SelectionStringUtils.createSelectionStringWithBlockId(locator, blockId) : ''
  const label = typeof author === 'string' && author ? `${author}, ${name}` : name
  return (
    `<i class="${AppConstants.SELECTION_LINK_CLASS}" role="link" tabindex="0"` +
    ` data-slug="${escapeText(String(slug || id))}" data-locator="${escapeText(String(paraId))}"` +
    ` data-selection="${escapeText(selection)}" data-selectable="none" dir="auto" data-meta="">` +
    `${bookIcon}<span>${escapeText(String(label))}</span>${arrowIcon}</i>`
  )
}

/**
 * As in books, the attribute `data-ww` marks the element that contains the text of a paragraph. If the excerpt is
 * narrated, the reader replaces the nested "block-pb" elements with the play button.
 */
function createExcerptMarkup(item: ExcerptItem, index: number, wordsBefore: number): SafeMarkup {
  // The margin shows the number of the paragraph in its book. If that is unknown, it shows the position in the
  // compilation, such as "1.5".
  const marginNumber = escapeText(String(item.publication.paraNum || `1.${index + 1}`))
  const markup =
    `<p data-ww="" id="para_${index + 1}" data-before="${wordsBefore}">` +
    `<span class="block-num" data-id="${marginNumber}"></span>` +
    `<span class="block-pb"><span class="block-pb is-animated"></span></span>` +
    `${getWrappedContent(item.content)}</p>${createBookLinkMarkup(item)}`
  return markup as SafeMarkup
}

/**
 * Returns an excerpt or a section as a paragraph for the reader. The id of the paragraph only depends on its position
 * in the compilation.
 */
export function convertSelectionToBookItem(
  item: ExcerptOrSection,
  index: number,
  lastIndex: number,
  wordsBefore: number,
): ParagraphItem {
  const id = `para_${index + 1}`
  const common = {
    id,
    index,
    paraNum: index + 1,
    isFirst: index === 0,
    isLast: index === lastIndex,
    hasContent: true,
  }
  if (isSection(item)) {
    const { title, clientSortId } = item
    const paragraph = `<p id="${id}" data-before="${wordsBefore}">${escapeText(title)}</p>` as SafeMarkup
    return { ...common, isSection: true, clientSortId, direction: getDirection(), words: 0, paragraph }
  }
  return {
    ...common,
    isSection: false,
    direction: getDirection(item.language),
    words: item.wordsCount,
    paragraph: createExcerptMarkup(item, index, wordsBefore),
  }
}

/** Returns all items of a compilation as paragraphs for the reader. */
export function buildParagraphItems(items: readonly ExcerptOrSection[]): ParagraphItem[] {
  const paragraphs: ParagraphItem[] = []
  let wordsBefore = 0
  for (const [index, item] of items.entries()) {
    const paragraph = convertSelectionToBookItem(item, index, items.length - 1, wordsBefore)
    paragraphs.push(paragraph)
    wordsBefore += paragraph.words
  }
  return paragraphs
}
