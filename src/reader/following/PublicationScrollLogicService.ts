import type { Router } from 'vue-router'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import type { AppStore } from '@/core/readerStore'
import { followNarration } from '@/reader/following/followNarration'
import { jumpHandlers, runLineHandlers } from '@/reader/following/lineHandlers'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { beginRequest } from '@/reader/narration/beginRequest'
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

/** The word to a third of the screen's height, or its paragraph anew when it is not drawn. */
async function scrollByLocator(store: AppStore, router: Router, range: InTextRangeLocator): Promise<void> {
  const word = WordElementUtils.getWordDomWrapper(range)
  if (word) {
    const third = Math.round(screen.height / 3)
    scrollBy(store, word.getBoundingClientRect().top - ReaderLayoutConstants.TOOLBAR_HEIGHT - third)
    return
  }
  const paragraphId = range.startLocator.prefixedParagraphId
  await PublicationNavigateLogicService.openPublication(store, router, { paragraphId })
}

const createScrubberLocatorStruct = (store: AppStore, word: string): ScrubberLocatorStruct =>
  new ScrubberLocatorStruct(store, word)

async function scrollToParaAndPlay(
  store: AppStore,
  router: Router,
  fromParaId: string,
  toParaId: string,
): Promise<void> {
  const measureStart = (paraId: string): ScrubberLocatorStruct =>
    createScrubberLocatorStruct(store, ContentDomUtils.prefixedParaIdToLocator(paraId, 0))
  const [current, previous] = [measureStart(toParaId), measureStart(fromParaId)]
  const isNewest = beginRequest(store)
  await runLineHandlers(jumpHandlers, { store, router, current, previous })
  // A handler that takes its time starts the voice itself.
  if (isNewest() && !store.getters['PlaybackStore/isAudioPlaying']) {
    await store.dispatch('PlaybackStore/playParagraph', { paraId: toParaId })
  }
}

/** When and how far the text scrolls by itself. */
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
