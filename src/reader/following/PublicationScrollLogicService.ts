import type { Router } from 'vue-router'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import type { AppStore } from '@/core/readerStore'
import { followNarration } from '@/reader/following/followNarration'
import { paragraphHandlers, runLineHandlers } from '@/reader/following/lineHandlers'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { beginPlaybackRequest } from '@/reader/narration/beginPlaybackRequest'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import {
  animatedScrollToDelta,
  animatedScrollToPara,
  scrollBy,
  scrollImmediatelyToPara,
  stopAnimateScroll,
  updateIsScrolling,
} from '@/reader/publication/scrolling/scrollCommands'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

/**
 * Scrolls until a word is about a third of the way down the screen. If the word is not rendered, opens the text at its
 * paragraph instead.
 */
async function scrollByLocator(store: AppStore, router: Router, range: InTextRangeLocator): Promise<void> {
  const word = WordElementUtils.getWordDomWrapper(range)
  if (word) {
    const thirdOfScreen = Math.round(screen.height / 3)
    scrollBy(store, word.getBoundingClientRect().top - ReaderLayoutConstants.TOOLBAR_HEIGHT - thirdOfScreen)
    return
  }
  const paragraphId = range.startLocator.prefixedParagraphId
  await PublicationNavigateLogicService.openPublication(store, router, { paragraphId })
}

/** Measures the position of a word, which is given as a serialized locator. */
const createScrubberLocatorStruct = (store: AppStore, serializedLocator: string): ScrubberLocatorStruct =>
  new ScrubberLocatorStruct(store, serializedLocator)

/** Scrolls from one paragraph to another, or opens the text there if it is not rendered, and plays the paragraph. */
async function scrollToParaAndPlay(
  store: AppStore,
  router: Router,
  fromParaId: string,
  toParaId: string,
): Promise<void> {
  const measureParagraphStart = (paraId: string): ScrubberLocatorStruct =>
    createScrubberLocatorStruct(store, ContentDomUtils.prefixedParaIdToLocator(paraId, 0))
  const [current, previous] = [measureParagraphStart(toParaId), measureParagraphStart(fromParaId)]
  const isNewest = beginPlaybackRequest(store)
  await runLineHandlers(paragraphHandlers, { store, router, current, previous })
  // While the text was scrolling, the user may have paused the narration or started it elsewhere. The handler
  // `pauseAndScroll` has already started the narration, the others have not.
  if (isNewest() && !store.getters['PlaybackStore/isAudioPlaying']) {
    await store.dispatch('PlaybackStore/playParagraph', { paraId: toParaId })
  }
}

/** Functions that scroll the text of the open publication. */
export const PublicationScrollLogicService = {
  createScrubberLocatorStruct,
  animatedScrollToDelta,
  animatedScrollToPara,
  stopAnimateScroll,
  scrollBy,
  scrollImmediatelyToPara,
  scrollByLocator,
  scrollToParaAndPlay,
  applyScrollOnScrubberChange: followNarration,
  updateIsScrolling,
}
