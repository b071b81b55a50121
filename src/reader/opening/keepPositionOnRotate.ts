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

interface Anchor {
  range: InTextRangeLocator
  isNarrated: boolean
}

/** While a page is being turned, the word is still on its way into the reading area. */
const isFollowed = (store: AppStore, word: InTextRangeLocator): boolean =>
  store.getters['ProgressStore/isInsideReadingArea'](word) ||
  (store.getters['PlaybackStore/isAudioPlaying'] &&
    document.getElementById(word.startLocator.prefixedParagraphId) !== null)

/** The word that is spoken when it can be seen, otherwise the first one that could be seen before. */
function findAnchor(store: AppStore): Anchor | undefined {
  // Who looks at the header goes on looking at it, unless a voice reads below it.
  const isAtHeader = store.getters['ContextStore/getIsMetaBlockInViewport']
  if (isAtHeader && !store.getters['PlaybackStore/isAudioPlaying']) return undefined
  const area = store.getters['ProgressStore/getReturnReadingArea']
  const spoken = deserialize(store.getters['PlaybackStore/getCurrentLocator'] ?? '')
  if (spoken instanceof InTextRangeLocator && isFollowed(store, spoken)) {
    return { range: spoken, isNarrated: true }
  }
  if (isAtHeader) return undefined
  const range = area && findFirstCharacterRange(area)
  return range ? { range, isNarrated: false } : undefined
}

/** Whether that needed a scroll. */
function scrollToAnchor(store: AppStore, { range, isNarrated }: Anchor): boolean {
  const scroller = store.getters['PublicationStore/getScrollElement']()
  if (!scroller) {
    logger.warn("Didn't find scroll container on handle rotate event")
    return false
  }
  const { startLocator, endLocator } = range
  const paraId = startLocator.prefixedParagraphId
  const paragraph = scroller.querySelector(`#${CSS.escape(paraId)}`)
  if (paragraph) {
    const offsets: [number, number] = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
    ContentDecorator.decorateStableOffsets([offsets], paragraph, ANCHOR_CLASS)
  }
  const anchor = paragraph?.querySelector(`.${ANCHOR_CLASS}`)
  if (!anchor) {
    // A picture has no characters, and its upper edge may lie far above: it stays where the column has kept it.
    if (paragraph) return false
    logger.fatal(
      `Didn't find element after highlight by locator: ${range.serialize()} className: ${ANCHOR_CLASS} and by paraId`,
    )
    return false
  }
  const insetTop = Utils.getSafeAreaInsetTop()
  const toolbarHeight = TOOLBAR_HEIGHT + insetTop
  const usableHeight =
    scroller.clientHeight - PROGRESS_TOOLBAR_HEIGHT - Utils.getSafeAreaInsetBottom() - toolbarHeight
  const { top } = anchor.getBoundingClientRect()
  const { scrollTop } = scroller
  const wantedTop = isNarrated
    ? toolbarHeight + Math.round(usableHeight / 2)
    : // A line that the toolbar cuts goes on being cut, and comes back there when the panel closes.
      insetTop + (store.getters['ProgressStore/getReturnTop'] ?? TOOLBAR_HEIGHT)
  scroller.scrollBy(0, top - wantedTop)
  if (paragraph) ContentDecorator.undecorateByClass(ANCHOR_CLASS, paragraph)
  return scroller.scrollTop !== scrollTop
}

/** After the phone was turned, the words that were read are still on the screen. */
export async function keepPositionOnRotate(store: AppStore): Promise<void> {
  try {
    const anchor = findAnchor(store)
    if (!anchor) return
    const isPhone = store.getters['ContextStore/isDevice'] || store.getters['ContextStore/isDeviceBrowser']
    await withScrollingFlag(store, async () => {
      // Where the text rests meanwhile is no place to which the reader has gone.
      store.commit('PublicationStore/setRotateScroll', true)
      await PromiseUtils.wait(isPhone ? 400 : 100)
      stopAnimateScroll(store)
      // Nobody would hear of a scroll that was not needed, and the reader's next one would be taken for it.
      store.commit('PublicationStore/setRotateScroll', scrollToAnchor(store, anchor))
    })
  } catch (error) {
    logger.error(`Get error on handle orienting change error: ${error}`)
  }
}
