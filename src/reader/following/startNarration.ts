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
 * Returns how far to scroll so that the first word of a paragraph is visible, in px. The user can see its play button
 * even if a toolbar hides the word.
 */
function getDistanceToFirstWord(word: ScrubberLocatorStruct): number {
  const isBehindUpperToolbar = word.isPartiallyInsideViewPortTop()
  if (isBehindUpperToolbar) return -word.getHeight()
  return word.isInsideViewPort() ? 0 : Math.round(innerHeight / 3)
}

/** Handles a click on the play button of a paragraph. If an error occurs, pauses the narration and throws the error. */
export async function playAudioFromParaId(store: AppStore, { paraId }: { paraId: string }): Promise<void> {
  const isNewest = beginPlaybackRequest(store)
  try {
    store.commit('PublicationStore/setParaPlayButtonPressed', true)
    const start = createScrubberLocatorStruct(store, ContentDomUtils.prefixedParaIdToLocator(paraId))
    await store.dispatch('PlaybackStore/prepareAudio', { paraId })
    const distance = getDistanceToFirstWord(start)
    if (distance) await animatedScrollToDelta(store, distance)
    if (isNewest()) await store.dispatch('PlaybackStore/playParagraph', { paraId })
  } catch (error) {
    await store.dispatch('PlaybackStore/pause')
    store.commit('PlaybackStore/setCurrentParaId', null)
    throw error
  }
}

async function playRange(store: AppStore, router: Router, range: InTextRangeLocator): Promise<void> {
  const { getters } = store
  const { startLocator, endLocator } = range
  const startParaId = startLocator.prefixedParagraphId
  const paraId = getters['PublicationStore/getParaIdFromStartToEnd'](
    startParaId,
    endLocator.prefixedParagraphId,
  ).find((id) => getters['PublicationStore/isElementVoiced'](getPublicationId(store), id))
  if (!paraId) throw new Error('No voiced paragraphs found')
  const start = paraId === startParaId ? startLocator : new InTextLocator(paraId, 0)
  const isNewest = beginPlaybackRequest(store)
  await store.dispatch('PlaybackStore/prepareAudio', { paraId })
  if (!isRendered(startParaId)) await openParagraph(store, router, startParaId)
  else if (!getters['ProgressStore/isInsideReadingArea'](startLocator)) {
    await animatedScrollToPara(store, startParaId)
  }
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
  const nextParaId = getters['PublicationStore/getNextVoicedParaId'](bookId, paraId)
  if (nextParaId) await scrollToParaAndPlay(store, router, paraId, nextParaId)
}

/**
 * Resumes the narration at the word that was spoken last. If this word is hidden, but the reading area still contains
 * it, first scrolls to it. If the user has left it, starts at the word that is a third of the way down the screen
 * instead.
 */
export async function startFromThirdOfScreenOrContinuePlay(store: AppStore, router: Router): Promise<void> {
  const serialized = store.getters['PlaybackStore/getCurrentLocator']
  const locator = serialized ? deserialize(serialized) : undefined
  if (!serialized || !(locator instanceof InTextRangeLocator)) return playFromThirdOfScreen(store, router)
  const word = createScrubberLocatorStruct(store, serialized)
  if (word.isInsideViewPort() && isRendered(word.getParaId())) return store.dispatch('PlaybackStore/continue')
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
