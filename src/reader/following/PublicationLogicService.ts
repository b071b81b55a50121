import type { Router } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { resumeNarrationOnRotation } from '@/reader/following/resumeNarrationOnRotation'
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

/** Despite its name, only moves the preview to its first paragraph. `playPostponedParagraph` later plays it. */
async function playAudioFromStartRange(store: AppStore, router: Router): Promise<void> {
  await PublicationNavigateLogicService.openToStartParagraphRange(store, router)
  await store.dispatch('PlaybackStore/setPlayInitParagraphOnStable')
}

/** Moves the preview to its first paragraph and plays this paragraph immediately. */
async function immediatePlayAudioFromStartRange(store: AppStore, router: Router): Promise<void> {
  await playAudioFromStartRange(store, router)
  // This scroll by 0 px only stops a scroll that is still running.
  await PublicationScrollLogicService.animatedScrollToDelta(store, 0)
  await store.dispatch('PlaybackStore/playPostponedParagraph')
}

/**
 * Returns the passage that a shared link has highlighted, as the context of `PlayButtonPopup`. Its `startLocator` is
 * the whole passage, but only says where the narration begins. `endLocator` says where it stops.
 *
 * Returns undefined if there is no such passage or if the book is not narrated. If the text does not contain the
 * passage, also removes the highlight.
 */
function findLinkedPassage(store: AppStore) {
  const { getters } = store
  const highlight = getters['OpenParameterStore/getTextHighlight']
  const [scrollBlock] = document.getElementsByClassName(AppConstants.SCROLL_BLOCK_CLASS)
  const meta = getters['PublicationStore/getMeta'](getters['OpenParameterStore/getPublicationId'])
  const canBePlayed = getters['OpenParameterStore/isOpenFromLink'] && meta?.audio
  if (!canBePlayed || !scrollBlock || !(highlight instanceof TextHighlight) || highlight.isEmpty) {
    return undefined
  }
  try {
    const passage = highlight.getRangeLocator(scrollBlock, store)
    const { prefixedParagraphId } = passage.startLocator
    if (!(prefixedParagraphId in getters['PublicationStore/getParagraphsSummary']())) {
      throw new Error(`There is no paragraph ${prefixedParagraphId}`)
    }
    return { startLocator: passage, endLocator: highlight.getEndLocator(scrollBlock, store) }
  } catch (error) {
    logger.error(`get error on build locator from selection error: ${error}`)
    store.commit('OpenParameterStore/clearHighlight')
    return undefined
  }
}

/**
 * Called when the text has reached its position. Opens a popup with a play button if a shared link has highlighted a
 * passage. Also plays the paragraph whose narration had to wait for the text, if there is one.
 */
async function openPlayPopup(store: AppStore, localize: (key: string) => string): Promise<void> {
  try {
    const popupContext = findLinkedPassage(store)
    if (popupContext) {
      const name = PopupNames.PLAY_BUTTON_POPUP
      await store.dispatch('ManagePopupStore/openPopup', { name, popupContext })
    }
    await store.dispatch('PlaybackStore/playPostponedParagraph')
  } catch (error) {
    await PublicationErrorHandlingLogicService.openBookErrorHandling(store, localize, error)
  }
}

/**
 * Pauses the narration after a tap on the text. If the user rotates the phone immediately afterwards, the tap was an
 * accident, and the narration resumes. Ignores taps on play buttons.
 */
async function shortTapHandler(store: AppStore, { target }: Event): Promise<void> {
  // The target can be the icon inside a play button. The button is then at the same point.
  const { left, top } = target instanceof Element ? target.getBoundingClientRect() : new DOMRect()
  if (ContentDomUtils.checkClassByCoordinate(AppConstants.PLAY_BUTTON_CLASS, left, top)) return
  const wasPlaying = store.getters['PlaybackStore/isAudioPlaying']
  await store.dispatch('PlaybackStore/pause')
  if (wasPlaying) resumeNarrationOnRotation(store)
}

/** Functions of the reader page that start and pause the narration, and that load the user's notes and bookmarks. */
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
