import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadStore } from '@/core/readerStore'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

type Box = Pick<DOMRect, 'top' | 'height'>

/** Beside a picture and between two paragraphs, the narration begins with what comes next below. */
function findFirstWordBelow(store: ReadStore, y: number): Element | null {
  const bookId = store.getters['OpenParameterStore/getPublicationId'] ?? ''
  const paragraph = [...document.querySelectorAll(ContentDomUtils.getContentElementSelector())].find(
    (drawn) =>
      store.getters['PublicationStore/isElementVoiced'](bookId, drawn.id) &&
      drawn.getBoundingClientRect().bottom > y,
  )
  if (!paragraph) return null
  ContentDecorator.wrapWords(paragraph)
  const word = paragraph.querySelector('[data-wi]')
  const locator = word && deserialize(ContentDomUtils.getLocatorByWordElement(word))
  return WordElementUtils.getWordDomWrapper(locator) ?? null
}

function findWordAt(store: ReadStore, x: number, y: number): Element | null {
  const paragraph = document.elementsFromPoint(x, y).find(ContentDomUtils.isContent)
  if (paragraph) ContentDecorator.wrapWords(paragraph)
  return WordElementUtils.findWordDomWrapperByPosition(x, y) ?? findFirstWordBelow(store, y)
}

/** A line that begins beside a large initial begins behind it. */
function findBesideInitial(store: ReadStore, found: Element | null, x: number, band: Box): Element | null {
  const selector = AppConstants.DROP_CAP_SELECTOR
  const initial = found?.closest(selector) ?? found?.querySelector(selector)
  if (!initial) return found
  const { top, height, bottom, width } = initial.getBoundingClientRect()
  const isBeside = band.top > Math.ceil(top) + Math.ceil(height / 4) && band.top < bottom
  return isBeside ? findWordAt(store, x + Math.ceil(width), getMiddle(band)) : found
}

const getMiddle = ({ top, height }: Box): number => Math.round(top + height / 2)

/** The first word of the line on which the band lies; `current` is the word from which it was dragged. */
export function findWordUnderBand(store: ReadStore, current: Element, band: Box): Element | null {
  const paragraph = current.closest('[data-before]')?.getBoundingClientRect()
  if (!paragraph) return null
  const probes = [
    { direction: 'ltr', x: paragraph.left },
    { direction: 'rtl', x: paragraph.right - 1 },
  ]
  let word: Element | null = null
  for (const { direction, x } of probes) {
    word = findBesideInitial(store, findWordAt(store, x, getMiddle(band)), x, band)
    if (word?.closest('[dir]')?.getAttribute('dir') === direction) break
  }
  return word
}
