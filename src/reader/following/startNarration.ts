import type { Router } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import type { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { beginPlaybackRequest } from '@/reader/narration/beginPlaybackRequest'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

const logger = getLogger('PublicationLogicService')

const { animatedScrollToDelta, animatedScrollToPara, createScrubberLocatorStruct, scrollToParaAndPlay } =
  PublicationScrollLogicService

const getPublicationId = (store: AppStore): string => store.getters['OpenParameterStore/getPublicationId']

const isRendered = (paraId: string): boolean => document.getElementById(paraId) !== null

const openParagraph = (store: AppStore, router: Router, paragraphId: string): Promise<void> =>
  PublicationNavigateLogicService.openPublication(store, router, { paragraphId })

/**
 * Returns how far to scroll so that the first word of a paragraph is visible, in px. The user has just clicked the play
 * button, which is next to this word. So if the word is hidden, it is at the upper or lower edge of the visible text.
 */
function getScrollDistanceToFirstWord(word: ScrubberLocatorStruct): number {
  const isAtUpperEdge = word.isPartiallyInsideViewPortTop()
  if (isAtUpperEdge) return -word.getHeight()
  const isAtLowerEdge = !word.isInsideViewPort()
  return isAtLowerEdge ? Math.round(innerHeight / 3) : 0
}

/** Handles a click on the play button of a paragraph. If an error occurs, pauses the narration and throws the error. */
export async function playAudioFromParaId(store: AppStore, { paraId }: { paraId: string }): Promise<void> {
  const isNewest = beginPlaybackRequest(store)
  try {
    store.commit('PublicationStore/setParaPlayButtonPressed', true)
    const start = createScrubberLocatorStruct(store, ContentDomUtils.prefixedParaIdToLocator(paraId))
    await store.dispatch('PlaybackStore/prepareAudio', { paraId })
    const distance = getScrollDistanceToFirstWord(start)
    if (distance) await animatedScrollToDelta(store, distance)
    if (isNewest()) await store.dispatch('PlaybackStore/playParagraph', { paraId })
  } catch (error) {
    // This cannot pause a newer narration: `playParagraph` ignores the errors of outdated requests, and the other steps
    // can only fail immediately after the click.
    await store.dispatch('PlaybackStore/pause')
    store.commit('PlaybackStore/setCurrentParaId', null)
    throw error
  }
}

async function playRange(store: AppStore, router: Router, range: InTextRangeLocator): Promise<void> {
  const { getters } = store
  const { startLocator, endLocator } = range
  const firstParaId = startLocator.prefixedParagraphId
  const narratedParaId = getters['PublicationStore/getParaIdFromStartToEnd'](
    firstParaId,
    endLocator.prefixedParagraphId,
  ).find((id) => getters['PublicationStore/isElementVoiced'](getPublicationId(store), id))
  if (!narratedParaId) throw new Error('No voiced paragraphs found')
  const start = narratedParaId === firstParaId ? startLocator : new InTextLocator(narratedParaId, 0)
  const isNewest = beginPlaybackRequest(store)
  await store.dispatch('PlaybackStore/prepareAudio', { paraId: narratedParaId })
  // Shows the start of the range, even if the narration starts in a later paragraph.
  if (!isRendered(firstParaId)) await openParagraph(store, router, firstParaId)
  else if (!getters['ProgressStore/isInsideReadingArea'](startLocator)) {
    await animatedScrollToPara(store, firstParaId)
  }
  // `playFromLocator` only uses the start of `locator`.
  const locator = new InTextRangeLocator(start, endLocator)
  if (isNewest()) await store.dispatch('PlaybackStore/playFromLocator', { locator, endLocator })
}

/** Plays a range of the text, starting with its first narrated paragraph. Errors are only logged. */
export async function playAudioFromInTextRangeLocator(
  store: AppStore,
  router: Router,
  range: InTextRangeLocator,
): Promise<void> {
  try {
    await playRange(store, router, range)
  } catch (error) {
    logger.error(`Get error on play audio from in text range locator: ${error}`)
  }
}

/** Plays from the word that is a third of the way down the screen, or else from the next narrated paragraph. */
async function playFromThirdOfScreen(store: AppStore, router: Router): Promise<void> {
  const { getters } = store
  const bookId = getPublicationId(store)
  const locatorOnThird = getters['PublicationStore/getThirdScreenLocator']()
  const paraId = locatorOnThird.prefixedParagraphId
  // As long as the narrated paragraphs are unknown, `playOnThirdScreen` is called, because it waits for them.
  const isNarrationKnown = getters['PublicationStore/isAudioReady']()
  if (!isNarrationKnown || getters['PublicationStore/isElementVoiced'](bookId, paraId)) {
    await store.dispatch('PlaybackStore/playOnThirdScreen', { bookId, locatorOnThird })
    return
  }
  // The next narrated paragraph can be below the screen, so the text first scrolls to it. `playOnThirdScreen` would not
  // do that.
  const nextParaId = getters['PublicationStore/getNextVoicedParaId'](bookId, paraId)
  if (nextParaId) await scrollToParaAndPlay(store, router, paraId, nextParaId)
}

/**
 * Handles a click on the floating play button, or the space key. Where the narration starts depends on the word that
 * was spoken last:
 *
 * - If this word is visible, the narration resumes there.
 * - If it is in the reading area, but not completely visible, the text first scrolls to it.
 * - If the user has left it, or if no word was spoken yet, the narration starts a third of the way down the screen.
 */
export async function startFromThirdOfScreenOrContinuePlay(store: AppStore, router: Router): Promise<void> {
  const serialized = store.getters['PlaybackStore/getCurrentLocator']
  const locator = serialized ? deserialize(serialized) : undefined
  if (!serialized || !(locator instanceof InTextRangeLocator)) return playFromThirdOfScreen(store, router)
  const word = createScrubberLocatorStruct(store, serialized)
  if (word.isInsideViewPort()) return store.dispatch('PlaybackStore/continue')
  // The reading area is only updated when the text has stopped scrolling. Until then, it may be wrong.
  const isInReadingArea = !store.getters['ContextStore/getIsScrolling'] && word.isInsideReadingArea()
  if (!isInReadingArea) return playFromThirdOfScreen(store, router)
  const isNewest = beginPlaybackRequest(store)
  if (isRendered(word.getParaId())) {
    await animatedScrollToDelta(store, word.rect.top - Math.round(innerHeight / 3))
  } else {
    await openParagraph(store, router, word.getParaId())
  }
  if (isNewest()) await store.dispatch('PlaybackStore/playFromLocator', { locator })
}
