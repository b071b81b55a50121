import type { Router } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { whenPainted } from '@/core/utilities/whenPainted'
import { followNarrationInPreview } from '@/reader/following/followNarrationInPreview'
import {
  getReadingViewportHeight,
  lineHandlers,
  openParagraph,
  runLineHandlers,
} from '@/reader/following/lineHandlers'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { animatedScrollToDelta, withScrollingFlag } from '@/reader/publication/scrolling/scrollCommands'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { readerViewport } from '@/reader/text/readerViewport'

const { TOOLBAR_HEIGHT } = ReaderLayoutConstants
const RENDERED_PARAGRAPH_SELECTOR = `.${AppConstants.SCROLL_LIST_CLASS} > .${AppConstants.SCROLL_ITEM_CLASS}`

const logger = getLogger('PublicationScrollLogicService')

function selectAnnotationsAt(store: AppStore, word: string | null): void {
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const annIds = store.getters['AnnotationsStore/annotationsIdsByLocator'](word, publicationId)
  if (!word || !annIds.length) return
  const targetParaId = ContentDomUtils.locatorToParaId(word)
  store.commit('AnnotationsStore/selectActiveAnnotation', { annIds, targetParaId })
}

/**
 * Returns whether this is the first word after a click on a play button, and resets the flag for this. The text must
 * not scroll to this word, because the click has already scrolled to it if necessary.
 */
function checkAndResetPlayButtonFlag(store: AppStore): boolean {
  if (store.getters['PublicationStore/getParaPlayButtonPressed']) {
    store.commit('PublicationStore/setParaPlayButtonPressed', false)
    return true
  }
  if (!store.getters['PublicationStore/getFabButtonPressed']) return false
  store.commit('PublicationStore/setFabButtonPressed', false)
  return true
}

/** Returns the word before the current one. If it is unknown, returns a narrated word that is visible. */
function findPreviousWord(store: AppStore, current: ScrubberLocatorStruct): string | null {
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const previousWord = store.getters['PublicationStore/getPreviousLocator'](
    publicationId,
    current.getLocator().startLocator,
  )
  const word =
    previousWord ??
    store.getters['PublicationStore/getClosestAlignmentLocator'](
      publicationId,
      store.getters['PublicationStore/getThirdScreenLocator'](),
    )
  return word ? toSerializedRange(word) : null
}

const toSerializedRange = (word: string | InTextLocator | InTextRangeLocator): string => {
  const locator = typeof word === 'string' ? deserialize(word) : word
  return locator instanceof InTextLocator
    ? new InTextRangeLocator(locator, locator).serialize()
    : locator.serialize()
}

const getParagraphNumber = (word: ScrubberLocatorStruct): number =>
  word.getLocator().startLocator._paragraphNumber

/** The flag makes `followNarration` skip the first word after the narration has started. */
const resetFirstWordFlag = (store: AppStore): void =>
  store.commit('PublicationStore/setIsAudioStartPlaying', false)

function shouldTurnPage(current: ScrubberLocatorStruct, previous: ScrubberLocatorStruct): boolean {
  return (
    (previous.isInsideViewPort() && !current.isInsideViewPort()) ||
    (!previous.isInsideBottomBorder() && !current.isInsideBottomBorder()) ||
    (!previous.isInsideTopBorder() && !current.isInsideTopBorder())
  )
}

/** Returns false after the user has jumped to a distant position, until the paragraphs there are rendered. */
function isRenderedTextVisible(): boolean {
  const paragraphs = [...document.querySelectorAll(RENDERED_PARAGRAPH_SELECTOR)]
  const top = paragraphs[0]?.getBoundingClientRect().top ?? 0
  const bottom = paragraphs.at(-1)?.getBoundingClientRect().bottom ?? 0
  return top < innerHeight && bottom > 0
}

/** Scrolls to the next page if this is still necessary after the next paint. */
async function turnPage(store: AppStore, word: string, previousWord: string): Promise<void> {
  // While the layout changes, the text can be in a wrong position for a moment. The spoken word then only seems to be
  // outside the screen, so it is measured again when the layout is complete.
  await whenPainted()
  const current = new ScrubberLocatorStruct(store, word)
  const previous = new ScrubberLocatorStruct(store, previousWord)
  if (store.getters['ContextStore/getIsScrolling'] || !shouldTurnPage(current, previous)) return
  const top = current.getTop()
  const height = current.getHeight()
  const isNextLine = current.getParaId() === previous.getParaId() && previous.isInsideViewPort()
  const roomBelow = top < innerHeight - TOOLBAR_HEIGHT ? innerHeight - top - height : height
  // Both distances move the spoken line to the top of the visible text. The first one is only approximate.
  const delta = isNextLine ? getReadingViewportHeight(store) - roomBelow : top - readerViewport.getTop()
  const isFar = Math.abs(getParagraphNumber(current) - getParagraphNumber(previous)) > 1
  const duration = isFar ? AppConstants.NOT_AUDIO_CONTENT_SCROLL_SPEED : AppConstants.TEXT_SCROLL_SPEED
  await withScrollingFlag(store, () => animatedScrollToDelta(store, delta, duration))
}

/**
 * Scrolls the text in the reader if the spoken word is no longer visible. In line-by-line mode, also scrolls when the
 * narration moves to another line.
 */
async function scrollWithNarration(
  store: AppStore,
  router: Router,
  current: ScrubberLocatorStruct,
  previousWord: string | null | undefined,
): Promise<void> {
  const { getters } = store
  const serializedPrevious = previousWord ?? findPreviousWord(store, current)
  if (!serializedPrevious) return
  const previous = new ScrubberLocatorStruct(store, serializedPrevious)
  const change = { store, router, current, previous }
  const words = [current, previous]
  const areWordsInvisible =
    words.every((word) => !word.isInsideReadingArea()) ||
    (current.element !== null && words.every((word) => !word.isInsideViewPort()))
  // In line-by-line mode, the narration pauses when the user scrolls away from it. If it plays although the words are
  // invisible, a new layout has moved them. The text then scrolls to them as in page-by-page mode.
  if (areWordsInvisible || getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']) {
    if (!current.element) {
      // The narration has skipped many paragraphs without audio, so the spoken word is not rendered yet. The text only
      // moves there if the previous word is visible. Otherwise the user has scrolled away from the narration.
      if (previous.isInsideViewPort()) await openParagraph(change)
      return
    }
    const isScrolling = getters['ContextStore/getIsScrolling']
    if (!isScrolling && shouldTurnPage(current, previous) && isRenderedTextVisible()) {
      await turnPage(store, current.serializedLocator, serializedPrevious)
    }
    return
  }
  if (await runLineHandlers(lineHandlers, change)) {
    resetFirstWordFlag(store)
  } else {
    logger.error(
      `Did not find handler for positioning book and scrubber by locators from  ${serializedPrevious} to ${current.serializedLocator}`,
    )
  }
}

/**
 * Scrolls the text so that the spoken word stays visible. This function runs for every word, so it must be fast. It
 * only measures this word and the previous one.
 *
 * `isSkipped` is true for a few seconds after the application has returned from the background, because the caller then
 * scrolls to the spoken word itself.
 */
export async function followNarration(
  store: AppStore,
  router: Router,
  word: string | null,
  previousWord: string | null | undefined,
  isSkipped: boolean,
): Promise<void> {
  const { getters } = store
  const isFirstWord = getters['PublicationStore/getIsAudioStartPlaying']
  const wasScrubberDragged = getters['PublicationStore/getSkipCurrentLocatorChange']

  selectAnnotationsAt(store, getters['PlaybackStore/getCurrentLocator'])
  const shouldFollow =
    getters['PlaybackStore/isAudioPlaying'] && !getters['ContextStore/isAppInBackground'] && !isSkipped
  if (!shouldFollow || !word) return
  const isAfterClick = checkAndResetPlayButtonFlag(store)
  if (getters['OpenParameterStore/isPreviewMode']) {
    if (isFirstWord) resetFirstWordFlag(store)
    followNarrationInPreview(store, word, isFirstWord || isAfterClick ? undefined : previousWord)
    return
  }
  if (isAfterClick) return
  if (!getters['PublicationStore/getScrollContainer']()) {
    logger.error('scrollContainer does not inited before position scrubber inside book')
    return
  }
  const current = new ScrubberLocatorStruct(store, word)
  // The text does not scroll to the first word after the narration has started.
  if (isFirstWord) {
    if (wasScrubberDragged && current.isInsideReadingArea()) {
      store.commit('PublicationStore/setSkipCurrentLocatorChange', false)
    }
    resetFirstWordFlag(store)
    return
  }
  await scrollWithNarration(store, router, current, previousWord)
}
