import { nextTick } from 'vue'
import type { Router } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { scrollToSpokenWord } from '@/reader/following/scrollToSpokenWord'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'

const logger = getLogger('PresentPublication')

const { animatedScrollToPara } = PublicationScrollLogicService

/**
 * Handles a click on the play button in the book header. The narration starts immediately. Then the text scrolls to the
 * paragraph, because it is still below the screen on a phone.
 */
export async function handleHeaderPlayClick(store: AppStore, router: Router, paraId: string): Promise<void> {
  const { getters } = store
  const isPageMode = getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']
  try {
    // The audio loads while `playParagraph` waits for the word times.
    void store.dispatch('PlaybackStore/prepareAudio', { paraId })
    await store.dispatch('PlaybackStore/playParagraph', { paraId })
    // If another tab of the header was open, the text is only rendered in the next tick.
    await nextTick()
    const duration = AppConstants.TEXT_SCROLL_SPEED
    if (document.getElementById(paraId)) await animatedScrollToPara(store, paraId, duration)
    else await PublicationNavigateLogicService.openPublication(store, router, { paragraphId: paraId })
  } catch (error) {
    logger.error(`Error while playing audio from metablock: ${error}`)
  } finally {
    // In line-by-line mode, the spoken line then moves from the top of the text to a third of the way down the screen.
    if (!isPageMode && getters['PlaybackStore/isPlaying']) await scrollToSpokenWord(store, router)
    store.commit('PlaybackStore/setIsTriggeredFromMeta', false)
  }
}
