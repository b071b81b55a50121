import type { Router } from 'vue-router'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import type { AppStore } from '@/core/readerStore'
import type { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { beginPlaybackRequest } from '@/reader/narration/beginPlaybackRequest'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import {
  animatedScrollToDelta,
  scrollBy,
  withScrollingFlag,
} from '@/reader/publication/scrolling/scrollCommands'

const { TOOLBAR_HEIGHT } = ReaderLayoutConstants
/** Largest distance between two neighbouring lines, as a multiple of the font size. */
const MAX_LINE_DISTANCE = 1.66
/** In px. If the gap between two paragraphs is larger, the text scrolls with an animation. */
const MAX_PARAGRAPH_GAP = 200

/** The word that is spoken now, and the one before it. */
export interface WordChange {
  store: AppStore
  router: Router
  current: ScrubberLocatorStruct
  previous: ScrubberLocatorStruct
}

/**
 * Scrolls the text until the line of the current word is where the line of the previous word was in the window. Returns
 * false if another handler has to do this.
 */
export type LineHandler = (change: WordChange) => boolean | Promise<boolean>

const isSameParagraph = ({ current, previous }: WordChange): boolean =>
  current.getParaId() === previous.getParaId()

export function getReadingViewportHeight(store: AppStore): number {
  const { top, bottom } = store.getters['PublicationStore/getVisibleArea']()
  return bottom - top
}

/** If both words are in the same line, the text does not have to scroll, and no other handler is needed. */
const isSameLine: LineHandler = ({ current, previous }) => current.getTopDist(previous) === 0

const scrollToNextLine: LineHandler = ({ store, current, previous }) => {
  const distance = current.getTopDist(previous)
  const fontSize = previous.element ? Number.parseFloat(getComputedStyle(previous.element).fontSize) : 0
  if (distance <= 0 || distance > MAX_LINE_DISTANCE * fontSize) return false
  scrollBy(store, distance)
  return true
}

/**
 * Handles a line of the same paragraph that is further away, or above. This counts as scrolling, unlike a step to the
 * next line: it sets the flag `isScrolling` of `ContextStore`.
 */
const scrollToDistantLine: LineHandler = async (change) => {
  if (!isSameParagraph(change)) return false
  const { store, current, previous } = change
  await withScrollingFlag(store, () => scrollBy(store, current.getTopDist(previous)))
  return true
}

const getParagraphElement = (word: ScrubberLocatorStruct): HTMLElement | null =>
  document.getElementById(word.getParaId())

/** Paragraphs with an image, and those that are far away, are left to `pauseAndScroll`. */
const scrollToNearParagraph: LineHandler = (change) => {
  const { store, current, previous } = change
  const paragraph = getParagraphElement(current)
  const previousParagraph = getParagraphElement(previous)
  if (isSameParagraph(change) || !paragraph || !previousParagraph) return false
  if (paragraph.querySelector('img') || previousParagraph.querySelector('img')) return false
  const gap = paragraph.getBoundingClientRect().top - previousParagraph.getBoundingClientRect().bottom
  if (gap >= MAX_PARAGRAPH_GAP) return false
  scrollBy(store, current.getTopDist(previous))
  return true
}

/**
 * Returns where the top of each spoken line must be in the window, in px. If no valid value is stored, for example
 * after the user has scrolled, stores and returns the top of the previous line.
 */
function getOrStoreLineTop({ store, previous }: WordChange): number {
  const lineTop = store.getters['PublicationStore/getScrubberPositionLineByLineMode']
  if (lineTop !== null && lineTop > 0 && lineTop < getReadingViewportHeight(store)) return lineTop
  store.commit('PublicationStore/updateScrubberPositionLineByLineMode', previous.rect.top)
  return previous.rect.top
}

/** Returns how far to scroll, in whole pixels. Stores the remainder, which is added to the next distance. */
function calculateDistanceAndStoreRemainder(change: WordChange): number {
  const { store, current, previous } = change
  const lineTop = getOrStoreLineTop(change)
  const exactDistance =
    current.getTopDistNoRound(previous) +
    store.getters['PublicationStore/getFractionalScrollRemainder'] +
    (previous.rect.top - lineTop)
  const distance = Math.round(exactDistance)
  store.commit('PublicationStore/updateFractionalScrollRemainder', exactDistance - distance)
  // If the spoken word has not changed but is invisible, the text must also scroll to it.
  const areWordsInvisible = !current.isInsideViewPort() && !previous.isInsideViewPort()
  const isSameWord = current.serializedLocator === previous.serializedLocator
  return areWordsInvisible && isSameWord ? distance + current.getTop() - TOOLBAR_HEIGHT : distance
}

/**
 * Scrolls a long distance with an animation, during which the narration is paused. If the paragraph is not rendered,
 * does not scroll: the next handler, `openParagraph`, then shows the paragraph, while the narration already continues.
 */
const pauseAndScroll: LineHandler = async (change) => {
  const { store, current } = change
  await store.dispatch('PlaybackStore/pause')
  const isNewest = beginPlaybackRequest(store)
  const distance = calculateDistanceAndStoreRemainder(change)
  const isRendered = getParagraphElement(current) !== null
  if (isRendered) await withScrollingFlag(store, () => animatedScrollToDelta(store, distance))
  if (isNewest()) await store.dispatch('PlaybackStore/playFromLocator', { locator: current.getLocator() })
  return isRendered
}

/**
 * Opens the text at a paragraph that is not rendered. Returns false even if this succeeds, because `followNarration`
 * must log that it was not enough to scroll.
 */
export const openParagraph: LineHandler = async ({ store, router, current }) => {
  await PublicationNavigateLogicService.openPublication(store, router, { paragraphId: current.getParaId() })
  return false
}

/** Handlers for a word that is in another paragraph than the previous one. */
export const paragraphHandlers = [scrollToNearParagraph, pauseAndScroll, openParagraph]
/** Handlers for every change of the spoken word in line-by-line mode. */
export const lineHandlers = [isSameLine, scrollToNextLine, scrollToDistantLine, ...paragraphHandlers]

/** Runs the handlers in this order until one of them returns true. Returns false if none does. */
export async function runLineHandlers(handlers: LineHandler[], change: WordChange): Promise<boolean> {
  for (const handle of handlers) {
    if (await handle(change)) return true
  }
  return false
}
