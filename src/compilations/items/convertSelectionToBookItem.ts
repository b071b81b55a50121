import { type CompilationEntry, type ExcerptItem, isSection } from '@/compilations/items/CompilationEntry'
import { getIconUrl, type IconName } from '@/controls/icons/icons'
import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import { escapeText } from '@/core/SafeMarkup'
import { getDirection } from '@/core/utilities/writingDirection'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

const logger = getLogger('CompilationsService')

const wrappedText = /<span class="itm-wrap">.*<\/span>/

const createIcon = (name: IconName, classes: string): string =>
  `<svg class="svg-ico ${classes}" viewBox="0 0 24 24" aria-hidden="true"><use href="${getIconUrl(name)}" xlink:href="${getIconUrl(name)}"></use></svg>`

const bookIcon = createIcon('ico-book-new', 'ico-book-new')
const arrowIcon = createIcon('ico-arrow-front-long', 'ico-arrow-front-long')

function getWrappedText(content: string): string {
  const text = wrappedText.exec(content)?.[0]
  if (text !== undefined) return text
  logger.warn(
    `Does not match compilation content by pattern ${wrappedText.source} set selection.content as default`,
  )
  return `<span class="itm-wrap">${content}</span>`
}

function createSourceLink({ publication, locator, blockId }: ExcerptItem): string {
  const { slug, id = '', locator: paraId = '', author, name = '' } = publication
  if (!slug && !id) return ''
  const selection = locator ? SelectionStringUtils.createSelectionStringWithBlockId(locator, blockId) : ''
  const source = typeof author === 'string' && author ? `${author}, ${name}` : name
  const [place, paragraph, range, label] = [slug || id, paraId, selection, source].map((text) =>
    escapeText(String(text)),
  )
  return (
    `<i class="${AppConstants.SELECTION_LINK_CLASS}" role="link" tabindex="0"` +
    ` data-slug="${place}" data-locator="${paragraph}"` +
    ` data-selection="${range}" data-selectable="none" dir="auto" data-meta="">` +
    `${bookIcon}<span>${label}</span>${arrowIcon}</i>`
  )
}

function createExcerptMarkup(item: ExcerptItem, index: number, wordsBefore: number): string {
  const number = escapeText(String(item.publication.paraNum || `1.${index + 1}`))
  return (
    `<p data-ww="" id="para_${index + 1}" data-before="${wordsBefore}">` +
    `<span class="block-num" data-id="${number}"></span>` +
    `<span class="block-pb"><span class="block-pb is-animated"></span></span>` +
    `${getWrappedText(item.content)}</p>${createSourceLink(item)}`
  )
}

/** An item as a paragraph of the reader. Its place alone gives it its id. */
export function convertSelectionToBookItem(
  item: CompilationEntry,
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
    const paragraph = `<p id="${id}" data-before="${wordsBefore}">${escapeText(title)}</p>`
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

/** The text of a compilation, item by item. */
export function composeContent(items: readonly CompilationEntry[]): ParagraphItem[] {
  let wordsBefore = 0
  return items.map((item, index) => {
    const paragraph = convertSelectionToBookItem(item, index, items.length - 1, wordsBefore)
    wordsBefore += paragraph.words
    return paragraph
  })
}
