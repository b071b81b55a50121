import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { Utils } from '@/core/utilities/Utils'
import { withScrollingFlag, stopAnimateScroll } from '@/reader/publication/scrolling/scrollCommands'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { findFirstCharacterRange } from '@/reader/text/findFirstCharacterRange'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

const { TOOLBAR_HEIGHT, PROGRESS_TOOLBAR_HEIGHT } = ReaderLayoutConstants
const ANCHOR_CLASS = 'reading-area-anchor'

const logger = getLogger('PublicationNavigateLogicService')

/** The text that must stay visible. */
interface Anchor {
  range: InTextRangeLocator
  isNarrated: boolean
}

/** Returns whether a spoken word is visible, or will be when the text has scrolled to it. */
const isVisibleOrApproaching = (store: AppStore, word: InTextRangeLocator): boolean =>
  store.getters['ProgressStore/isInsideReadingArea'](word) ||
  (store.getters['PlaybackStore/isAudioPlaying'] &&
    document.getElementById(word.startLocator.prefixedParagraphId) !== null)

/** Returns the spoken word if it is visible, else the first character that was visible before. */
function findAnchor(store: AppStore): Anchor | undefined {
  const isHeaderVisible = store.getters['ContextStore/getIsMetaBlockInViewport']
  // Without an anchor, the book header stays where it is. The narration can play below it, and is then followed.
  if (isHeaderVisible && !store.getters['PlaybackStore/isAudioPlaying']) return undefined
  const spokenWord = deserialize(store.getters['PlaybackStore/getCurrentLocator'] ?? '')
  if (spokenWord instanceof InTextRangeLocator && isVisibleOrApproaching(store, spokenWord)) {
    return { range: spokenWord, isNarrated: true }
  }
  if (isHeaderVisible) return undefined
  const readingArea = store.getters['ProgressStore/getReturnReadingArea']
  const range = readingArea && findFirstCharacterRange(readingArea)
  return range ? { range, isNarrated: false } : undefined
}

/** Returns the top of a text in the window, or undefined if the paragraph does not contain it. */
function measureTop(
  paragraph: Element,
  { startLocator, endLocator }: InTextRangeLocator,
): number | undefined {
  const offsets: [number, number] = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
  ContentDecorator.decorateStableOffsets([offsets], paragraph, ANCHOR_CLASS)
  const top = paragraph.querySelector(`.${ANCHOR_CLASS}`)?.getBoundingClientRect().top
  if (top !== undefined) ContentDecorator.undecorateByClass(ANCHOR_CLASS, paragraph)
  return top
}

/** Returns where the anchor belongs in the window: in the middle if it is narrated, else at its old position. */
function getTargetTop(store: AppStore, scroller: HTMLElement, isNarrated: boolean): number {
  const insetTop = Utils.getSafeAreaInsetTop()
  if (!isNarrated) {
    // The text keeps its old position, even if the toolbar hides a part of the first line there. Otherwise, it would
    // have moved after the side panel was opened and closed.
    return insetTop + (store.getters['ProgressStore/getReturnTop'] ?? TOOLBAR_HEIGHT)
  }
  const toolbarHeight = TOOLBAR_HEIGHT + insetTop
  const usableHeight =
    scroller.clientHeight - PROGRESS_TOOLBAR_HEIGHT - Utils.getSafeAreaInsetBottom() - toolbarHeight
  return toolbarHeight + Math.round(usableHeight / 2)
}

/** Returns whether the text has moved. */
function scrollToAnchor(store: AppStore, { range, isNarrated }: Anchor): boolean {
  const scroller = store.getters['PublicationStore/getScrollElement']()
  if (!scroller) {
    logger.warn("Didn't find scroll container on handle rotate event")
    return false
  }
  const paragraph = scroller.querySelector(`#${CSS.escape(range.startLocator.prefixedParagraphId)}`)
  if (!paragraph) {
    logger.fatal(
      `Didn't find element after highlight by locator: ${range.serialize()} className: ${ANCHOR_CLASS} and by paraId`,
    )
    return false
  }
  const top = measureTop(paragraph, range)
  // A paragraph with only an image has no characters. It is already at the right position.
  if (top === undefined) return false
  const oldScrollTop = scroller.scrollTop
  scroller.scrollBy(0, top - getTargetTop(store, scroller, isNarrated))
  return scroller.scrollTop !== oldScrollTop
}

/** Keeps the same text visible when the device is rotated or the side panel changes the width of the text. */
export async function keepPositionOnRotate(store: AppStore): Promise<void> {
  try {
    const anchor = findAnchor(store)
    if (!anchor) return
    const isPhone = store.getters['ContextStore/isDevice'] || store.getters['ContextStore/isDeviceBrowser']
    // In ms. After this time, the text has its new width.
    const layoutDelay = isPhone ? 400 : 100
    await withScrollingFlag(store, async () => {
      // Until the text has scrolled, its position must not count as one that the user has chosen.
      store.commit('PublicationStore/setRotateScroll', true)
      await PromiseUtils.wait(layoutDelay)
      stopAnimateScroll(store)
      const hasScrolled = scrollToAnchor(store, anchor)
      // A scroll event resets this flag. If nothing has scrolled, the flag would apply to the user's next scroll.
      store.commit('PublicationStore/setRotateScroll', hasScrolled)
    })
  } catch (error) {
    logger.error(`Get error on handle orienting change error: ${error}`)
  }
}
