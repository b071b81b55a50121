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

/** The voice begins at once, and the text follows as fast as a page is turned: on a phone it lies below the screen. */
export async function playFromHeader(store: AppStore, router: Router, paraId: string): Promise<void> {
  const { getters } = store
  const isPageMode = getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']
  try {
    void store.dispatch('PlaybackStore/prepareAudio', { paraId })
    await store.dispatch('PlaybackStore/playParagraph', { paraId })
    // The text may just be coming back from behind another tab.
    await nextTick()
    const duration = AppConstants.TEXT_SCROLL_SPEED
    if (document.getElementById(paraId)) await animatedScrollToPara(store, paraId, duration)
    else await PublicationNavigateLogicService.openPublication(store, router, { paragraphId: paraId })
  } catch (error) {
    logger.error(`Error while playing audio from metablock: ${error}`)
  } finally {
    if (!isPageMode && getters['PlaybackStore/isPlaying']) await scrollToSpokenWord(store, router)
    store.commit('PlaybackStore/setIsTriggeredFromMeta', false)
  }
}
