import type { AppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { beginPlaybackRequest } from '@/reader/narration/beginPlaybackRequest'
import { findWordUnderScrubber } from '@/reader/narration/scrubber/findWordUnderScrubber'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

/** In ms. Delay after the scrubber was dropped outside the visible text, before the narration starts. */
const DROP_DELAY = 500

function isPartlyHidden({ getters }: AppStore, { top, bottom }: DOMRect): boolean {
  const scrollTop = getters['PublicationStore/getScrollElement']()?.scrollTop ?? 0
  const x = getters['PublicationStore/getViewportRect']()?.left ?? 0
  return [top, bottom].some((y) => !getters['PublicationStore/checkPointInViewPort'](x, y + scrollTop))
}

/** Plays from the word that is a third of the way down the screen. */
async function playFromThirdOfScreen(store: AppStore, bookId: string): Promise<void> {
  const isNewest = beginPlaybackRequest(store)
  // Hides the scrubber until the narration starts.
  store.commit('PlaybackStore/setCurrentParaId', null)
  await PromiseUtils.wait(DROP_DELAY)
  if (!isNewest()) return
  const locatorOnThird = store.getters['PublicationStore/getThirdScreenLocator']()
  await store.dispatch('PlaybackStore/playOnThirdScreen', { locatorOnThird, bookId })
}

async function playFromWord(store: AppStore, bookId: string, word: Element): Promise<void> {
  const locator = deserialize(WordElementUtils.getSerializedLocatorFromWordElement(word))
  if (!(locator instanceof InTextRangeLocator)) return
  const { startLocator } = locator
  const paraId = startLocator.prefixedParagraphId
  // On a line without narration, the scrubber stays where it was dropped, and the narration stays paused.
  if (!store.getters['PublicationStore/isElementVoiced'](bookId, paraId)) return
  const isNewest = beginPlaybackRequest(store)
  await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId })
  if (!isNewest()) return
  const time = store.getters['PublicationStore/getTimeByLocator'](bookId, startLocator) ?? undefined
  await store.dispatch('PlaybackStore/playParagraph', { paraId, time })
}

/** Plays from the line on which the user has dropped the scrubber. The drag has started at `draggedWord`. */
export function playFromScrubber(store: AppStore, scrubber: DOMRect, draggedWord: Element): Promise<void> {
  const bookId = store.getters['OpenParameterStore/getPublicationId'] ?? ''
  // The line under a partly hidden scrubber may not be visible, so a visible word is played instead.
  if (isPartlyHidden(store, scrubber)) return playFromThirdOfScreen(store, bookId)
  return playFromWord(store, bookId, findWordUnderScrubber(store, draggedWord, scrubber) ?? draggedWord)
}
