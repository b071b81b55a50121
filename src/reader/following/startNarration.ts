import type { Router } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { beginRequest } from '@/reader/narration/beginRequest'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

const logger = getLogger('PublicationLogicService')

const { animatedScrollToDelta, animatedScrollToPara, createScrubberLocatorStruct, scrollToParaAndPlay } =
  PublicationScrollLogicService

const getOpenId = (store: AppStore): string => store.getters['OpenParameterStore/getPublicationId']

const isDrawn = (paraId: string): boolean => document.getElementById(paraId) !== null

const openParagraph = (store: AppStore, router: Router, paragraphId: string): Promise<void> =>
  PublicationNavigateLogicService.openPublication(store, router, { paragraphId })

/** From a paragraph's own play button; a failure reaches the caller after the narration has stopped. */
export async function playAudioFromParaId(store: AppStore, { paraId }: { paraId: string }): Promise<void> {
  const isNewest = beginRequest(store)
  try {
    store.commit('PublicationStore/setParaPlayButtonPressed', true)
    const start = createScrubberLocatorStruct(store, ContentDomUtils.prefixedParaIdToLocator(paraId))
    await store.dispatch('PlaybackStore/prepareAudio', { paraId })
    let delta = 0
    if (start.isPartiallyInsideViewPortTop()) delta = -start.getHeight()
    else if (!start.isInsideViewPort()) delta = Math.round(innerHeight / 3)
    if (delta) await animatedScrollToDelta(store, delta)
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
  ).find((id) => getters['PublicationStore/isElementVoiced'](getOpenId(store), id))
  if (!paraId) throw new Error('No voiced paragraphs found')
  const start = paraId === startParaId ? startLocator : new InTextLocator(paraId, 0)
  const isNewest = beginRequest(store)
  await store.dispatch('PlaybackStore/prepareAudio', { paraId })
  if (!isDrawn(startParaId)) await openParagraph(store, router, startParaId)
  else if (!getters['ProgressStore/isInsideReadingArea'](startLocator)) {
    await animatedScrollToPara(store, startParaId)
  }
  const locator = new InTextRangeLocator(start, endLocator)
  if (isNewest()) await store.dispatch('PlaybackStore/playFromLocator', { locator, endLocator })
}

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

/** A start in a paragraph without sound leads to the next one that is narrated. */
async function playFromThirdOfScreen(store: AppStore, router: Router): Promise<void> {
  const { getters } = store
  const bookId = getOpenId(store)
  const locatorOnThird = getters['PublicationStore/getThirdScreenLocator']()
  const paraId = locatorOnThird.prefixedParagraphId
  // Before the narration's lists have come, the playback waits for them.
  const isUnknown = !getters['PublicationStore/isAudioReady']()
  if (isUnknown || getters['PublicationStore/isElementVoiced'](bookId, paraId)) {
    await store.dispatch('PlaybackStore/playOnThirdScreen', { bookId, locatorOnThird })
    return
  }
  const next = getters['PublicationStore/getNextVoicedParaId'](bookId, paraId)
  if (next) await scrollToParaAndPlay(store, router, paraId, next)
}

export async function startFromThirdOfScreenOrContinuePlay(store: AppStore, router: Router): Promise<void> {
  const serialized = store.getters['PlaybackStore/getCurrentLocator']
  const locator = serialized ? deserialize(serialized) : undefined
  if (!serialized || !(locator instanceof InTextRangeLocator)) return playFromThirdOfScreen(store, router)
  const word = createScrubberLocatorStruct(store, serialized)
  if (word.isInsideViewPort() && isDrawn(word.getParaId())) return store.dispatch('PlaybackStore/continue')
  // While the text moves, the area is still the one that was left.
  const isNear = !store.getters['ContextStore/getIsScrolling'] && word.isInsideReadingArea()
  if (!isNear) return playFromThirdOfScreen(store, router)
  const isNewest = beginRequest(store)
  if (isDrawn(word.getParaId())) {
    await animatedScrollToDelta(store, word.rect.top - Math.round(innerHeight / 3))
  } else {
    await openParagraph(store, router, word.getParaId())
  }
  if (isNewest()) await store.dispatch('PlaybackStore/playFromLocator', { locator })
}
