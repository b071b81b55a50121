import type { Router } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { followNarrationInPreview } from '@/reader/following/followNarrationInPreview'
import { followPageByPage } from '@/reader/following/followPageByPage'
import { lineHandlers, runLineHandlers, type WordChange } from '@/reader/following/lineHandlers'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

const logger = getLogger('PublicationScrollLogicService')

function selectAnnotationsAt(store: AppStore, word: string | null): void {
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const annIds = store.getters['AnnotationsStore/annotationsIdsByLocator'](word, publicationId)
  if (!word || !annIds.length) return
  const targetParaId = ContentDomUtils.locatorToParaId(word)
  store.commit('AnnotationsStore/selectActiveAnnotation', { annIds, targetParaId })
}

/** Returns true once after each click on a play button. */
function consumePlayButtonClick(store: AppStore): boolean {
  if (store.getters['PublicationStore/getParaPlayButtonPressed']) {
    store.commit('PublicationStore/setParaPlayButtonPressed', false)
    return true
  }
  if (!store.getters['PublicationStore/getFabButtonPressed']) return false
  store.commit('PublicationStore/setFabButtonPressed', false)
  return true
}

/**
 * Returns the word before the current one. If it is unknown, returns the first word of the paragraph that is a third of
 * the way down the screen.
 */
function findPreviousWord({ getters }: AppStore, current: ScrubberLocatorStruct): string | null {
  const publicationId = getters['OpenParameterStore/getPublicationId']
  const { startLocator } = current.getLocator()
  return (
    getters['PublicationStore/getPreviousLocator'](publicationId, startLocator) ??
    getters['PublicationStore/getClosestAlignmentLocator'](
      publicationId,
      getters['PublicationStore/getThirdScreenLocator'](),
    )
  )
}

/** Resets the flag that makes `followNarration` skip the first word after the narration has started. */
const resetFirstWordFlag = (store: AppStore): void =>
  store.commit('PublicationStore/setIsAudioStartPlaying', false)

/** Resets the flag which says that the user has dragged the scrubber. At present, this flag has no effect. */
function resetDragFlag(store: AppStore, word: ScrubberLocatorStruct): void {
  const wasScrubberDragged = store.getters['PublicationStore/getSkipCurrentLocatorChange']
  if (wasScrubberDragged && word.isInsideReadingArea()) {
    store.commit('PublicationStore/setSkipCurrentLocatorChange', false)
  }
}

/** Returns whether both words are outside the reading area, or at least partly behind a toolbar. */
function areBothHidden(current: ScrubberLocatorStruct, previous: ScrubberLocatorStruct): boolean {
  const words = [current, previous]
  if (words.every((word) => !word.isInsideReadingArea())) return true
  // The reading area also contains lines that are partly behind a toolbar. Only a rendered word can be measured.
  return current.element !== null && words.every((word) => !word.isInsideViewPort())
}

/** Scrolls when the narration moves to another line, so that the spoken line stays at the same height. */
async function followLineByLine(change: WordChange): Promise<void> {
  const { store, current, previous } = change
  if (await runLineHandlers(lineHandlers, change)) {
    // A handler may have paused and restarted the narration, which sets this flag again.
    resetFirstWordFlag(store)
  } else {
    logger.error(
      `Did not find handler for positioning book and scrubber by locators from  ${previous.serializedLocator} to ${current.serializedLocator}`,
    )
  }
}

/**
 * Scrolls the text so that the spoken word stays visible. This function runs for every word, so it must be fast. It
 * only measures this word and the previous one. `word` and `previousWord` are their locators, such as "12.7.9".
 *
 * `isOutOfBackground` is true for a few seconds after the application has returned from the background. The caller then
 * scrolls to the spoken word itself.
 */
export async function followNarration(
  store: AppStore,
  router: Router,
  word: string | null,
  previousWord: string | null | undefined,
  isOutOfBackground: boolean,
): Promise<void> {
  const { getters } = store
  selectAnnotationsAt(store, getters['PlaybackStore/getCurrentLocator'])
  const shouldFollow =
    getters['PlaybackStore/isAudioPlaying'] &&
    !getters['ContextStore/isAppInBackground'] &&
    !isOutOfBackground
  if (!shouldFollow || !word) return
  const isFirstWord = getters['PublicationStore/getIsAudioStartPlaying']
  const isAfterClick = consumePlayButtonClick(store)
  if (getters['OpenParameterStore/isPreviewMode']) {
    if (isFirstWord) resetFirstWordFlag(store)
    // After a start, the previous word can be anywhere, so the text must not move by the distance from it.
    followNarrationInPreview(store, word, isFirstWord || isAfterClick ? undefined : previousWord)
    return
  }
  // After a click on a play button, the text has already scrolled to this word if necessary. The flag for the first
  // word is not reset here, so it also applies to the next word.
  if (isAfterClick) return
  if (!getters['PublicationStore/getScrollContainer']()) {
    logger.error('scrollContainer does not inited before position scrubber inside book')
    return
  }
  const current = new ScrubberLocatorStruct(store, word)
  // The text does not scroll to the first word after the narration has started.
  if (isFirstWord) {
    resetDragFlag(store, current)
    resetFirstWordFlag(store)
    return
  }
  const serializedPrevious = previousWord ?? findPreviousWord(store, current)
  if (!serializedPrevious) return
  const previous = new ScrubberLocatorStruct(store, serializedPrevious)
  const change = { store, router, current, previous }
  const isPageByPage = getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']
  // In line-by-line mode, the narration pauses when the user scrolls away from it. If it plays although the words are
  // hidden, a new layout has moved them. The text then scrolls to them as in page-by-page mode.
  if (isPageByPage || areBothHidden(current, previous)) await followPageByPage(change)
  else await followLineByLine(change)
}
