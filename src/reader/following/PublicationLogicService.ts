import type { Router } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { playOnAfterTurn } from '@/reader/following/playOnAfterTurn'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import {
  playAudioFromInTextRangeLocator,
  playAudioFromParaId,
  startFromThirdOfScreenOrContinuePlay,
} from '@/reader/following/startNarration'
import { loadUserMaterials } from '@/reader/opening/loadUserMaterials'
import { PublicationErrorHandlingLogicService } from '@/reader/opening/PublicationErrorHandlingLogicService'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { TextHighlight } from '@/reader/publication/TextHighlight'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

const logger = getLogger('PublicationLogicService')

async function playAudioFromStartRange(store: AppStore, router: Router): Promise<void> {
  await PublicationNavigateLogicService.openToStartParagraphRange(store, router)
  await store.dispatch('PlaybackStore/setPlayInitParagraphOnStable')
}

async function immediatePlayAudioFromStartRange(store: AppStore, router: Router): Promise<void> {
  await playAudioFromStartRange(store, router)
  await PublicationScrollLogicService.animatedScrollToDelta(store, 0)
  await store.dispatch('PlaybackStore/playPostponedParagraph')
}

/** The passage that a link has marked in a narrated book. */
function getLinkedPassage(store: AppStore) {
  const { getters } = store
  const highlight = getters['OpenParameterStore/getTextHighlight']
  const [scrollBlock] = document.getElementsByClassName(AppConstants.SCROLL_BLOCK_CLASS)
  const meta = getters['PublicationStore/getMeta'](getters['OpenParameterStore/getPublicationId'])
  const isOffered = getters['OpenParameterStore/isOpenFromLink'] && meta?.audio
  if (!isOffered || !scrollBlock || !(highlight instanceof TextHighlight) || highlight.isEmpty) {
    return undefined
  }
  try {
    const startLocator = highlight.getRangeLocator(scrollBlock, store)
    const { prefixedParagraphId } = startLocator.startLocator
    if (!(prefixedParagraphId in getters['PublicationStore/getParagraphsSummary']())) {
      throw new Error(`There is no paragraph ${prefixedParagraphId}`)
    }
    return { startLocator, endLocator: highlight.getEndLocator(scrollBlock, store) }
  } catch (error) {
    logger.error(`get error on build locator from selection error: ${error}`)
    store.commit('OpenParameterStore/clearHighlight')
    return undefined
  }
}

/** Offers to hear the passage of a link, and plays what waited for the text. */
async function openPlayPopup(store: AppStore, localize: (key: string) => string): Promise<void> {
  try {
    const popupContext = getLinkedPassage(store)
    if (popupContext) {
      const name = PopupNames.PLAY_BUTTON_POPUP
      await store.dispatch('ManagePopupStore/openPopup', { name, popupContext })
    }
    await store.dispatch('PlaybackStore/playPostponedParagraph')
  } catch (error) {
    await PublicationErrorHandlingLogicService.openBookErrorHandling(store, localize, error)
  }
}

async function shortTapHandler(store: AppStore, { target }: Event): Promise<void> {
  const { left, top } = target instanceof Element ? target.getBoundingClientRect() : new DOMRect()
  if (ContentDomUtils.checkClassByCoordinate(AppConstants.PLAY_BUTTON_CLASS, left, top)) return
  const wasPlaying = store.getters['PlaybackStore/isAudioPlaying']
  await store.dispatch('PlaybackStore/pause')
  if (wasPlaying) playOnAfterTurn(store)
}

/** Where narration starts, and what else concerns the whole reader. */
export const PublicationLogicService = {
  playAudioFromParaId,
  playAudioFromInTextRangeLocator,
  startFromThirdOfScreenOrContinuePlay,
  playAudioFromStartRange,
  immediatePlayAudioFromStartRange,
  openPlayPopup,
  shortTapHandler,
  loadUserMaterials,
}
