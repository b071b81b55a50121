import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadStore } from '@/core/readerStore'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

type Box = Pick<DOMRect, 'top' | 'height'>

/** Finds the first narrated word below `y`. Used if the scrubber was dropped on an image or between two paragraphs. */
function findFirstWordBelow(store: ReadStore, y: number): Element | null {
  const bookId = store.getters['OpenParameterStore/getPublicationId'] ?? ''
  const paragraph = [...document.querySelectorAll(ContentDomUtils.getContentElementSelector())].find(
    (element) =>
      store.getters['PublicationStore/isElementVoiced'](bookId, element.id) &&
      element.getBoundingClientRect().bottom > y,
  )
  if (!paragraph) return null
  ContentDecorator.wrapWords(paragraph)
  const word = paragraph.querySelector('[data-wi]')
  const locator = word && deserialize(ContentDomUtils.getLocatorByWordElement(word))
  return WordElementUtils.getWordDomWrapper(locator) ?? null
}

/** Finds the word at a point, or the first narrated word below if there is none. */
function findWordAtOrBelow(store: ReadStore, x: number, y: number): Element | null {
  const paragraph = document.elementsFromPoint(x, y).find(ContentDomUtils.isContent)
  if (paragraph) ContentDecorator.wrapWords(paragraph)
  return WordElementUtils.findWordDomWrapperByPosition(x, y) ?? findFirstWordBelow(store, y)
}

const getMiddle = ({ top, height }: Box): number => Math.round(top + height / 2)

/** Finds the first word of the line under the scrubber. `x` is where the line starts. */
function findFirstWordOfLine(store: ReadStore, x: number, scrubber: Box): Element | null {
  const word = findWordAtOrBelow(store, x, getMiddle(scrubber))
  const selector = AppConstants.DROP_CAP_SELECTOR
  const dropCap = word?.closest(selector) ?? word?.querySelector(selector)
  if (!dropCap) return word
  // A drop cap is several lines high. Next to its lower part, the line starts with the word after the drop cap.
  const { top, height, bottom, width } = dropCap.getBoundingClientRect()
  const isNextToLowerPart = scrubber.top > Math.ceil(top) + Math.ceil(height / 4) && scrubber.top < bottom
  return isNextToLowerPart ? findWordAtOrBelow(store, x + Math.ceil(width), getMiddle(scrubber)) : word
}

/** Finds the first word of the line to which the scrubber was dragged. The drag has started at `draggedWord`. */
export function findWordUnderScrubber(store: ReadStore, draggedWord: Element, scrubber: Box): Element | null {
  const paragraph = draggedWord.closest(ContentDomUtils.getContentElementSelector())?.getBoundingClientRect()
  if (!paragraph) return null
  // Lines start on the left or on the right, depending on their writing direction. Only a word in the line has this
  // information, so both sides are tried until the direction of the word that is found there matches.
  const lineStarts = [
    { direction: 'ltr', x: paragraph.left },
    { direction: 'rtl', x: paragraph.right - 1 },
  ]
  let word: Element | null = null
  for (const { direction, x } of lineStarts) {
    word = findFirstWordOfLine(store, x, scrubber)
    if (word?.closest('[dir]')?.getAttribute('dir') === direction) break
  }
  return word
}
