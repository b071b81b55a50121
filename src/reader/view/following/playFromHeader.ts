import { nextTick } from 'vue'
import type { Router } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/view/following/PublicationScrollLogicService'
import { scrollToSpokenWord } from '@/reader/view/following/scrollToSpokenWord'

const logger = getLogger('PresentPublication')

const { animatedScrollToPara, scrollToParaAndPlay } = PublicationScrollLogicService

/** Plays the first narrated paragraph and brings it into view. */
export async function playFromHeader(store: AppStore, router: Router, paraId: string): Promise<void> {
  const { getters } = store
  const isIosBrowser = getters['ContextStore/isIosBrowser']
  const isPageMode = getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']
  try {
    void store.dispatch('PlaybackStore/prepareAudio', { paraId })
    if (isIosBrowser) {
      // Sound that starts after a scroll has no press behind it, and is refused there.
      await store.dispatch('PlaybackStore/playParagraph', { paraId })
      await animatedScrollToPara(store, paraId)
    } else {
      // The text may just be coming back from behind another tab.
      await nextTick()
      await scrollToParaAndPlay(store, router, paraId, paraId)
    }
  } catch (error) {
    logger.error(`Error while playing audio from metablock: ${error}`)
  } finally {
    if (isIosBrowser && !isPageMode) await scrollToSpokenWord(store, router)
    store.commit('PlaybackStore/setIsTriggeredFromMeta', false)
  }
}
