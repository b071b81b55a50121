import { nextTick } from 'vue'
import type { AppStore } from '@/core/readerStore'
import {
  deserialize,
  InTextLocator,
  InTextRangeLocator,
  type PublicationLocator,
} from '@/reader/text/LocatorModel'

/** Returns the audio position: the end of the word that was spoken last. */
const getAudioPosition = ({ getters }: AppStore): PublicationLocator =>
  getters['ProgressStore/getCurrentAudioPosition']({
    type: getters['OpenParameterStore/getPublicationType'],
    publicationId: getters['OpenParameterStore/getPublicationId'],
  })

/** Moves the scrubber to the word that was spoken last, even if that word is not visible. */
export async function moveScrubberToLastSpokenWord(store: AppStore): Promise<void> {
  const { getters } = store
  const bookId = getters['OpenParameterStore/getPublicationId']
  const position = getAudioPosition(store)
  if (!(position instanceof InTextLocator)) return
  const { prefixedParagraphId: paraId } = position
  const hasWordTimes = await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId }).then(
    () => true,
    () => false,
  )
  // Without word times, for example while the device is offline, the word at this position is unknown.
  if (!hasWordTimes) return
  // The user has clicked play in the meantime, so the scrubber already follows the narration.
  if (getters['PlaybackStore/isAudioPlaying']) return
  // The user has opened another book. If the scrubber moved in that book, what they hear there would count as progress
  // in the previous one.
  if (getters['OpenParameterStore/getPublicationId'] !== bookId) return
  const words = getters['PublicationStore/getParagraphAlignment'](bookId, paraId)?.[1] ?? []
  const index = getters['PublicationStore/findEndLocatorIndexInAlignment'](words, position)
  const word = deserialize(words[index] ?? '')
  if (!(word instanceof InTextRangeLocator)) return
  await store.dispatch('PlaybackStore/hideScrubber')
  await nextTick()
  await store.dispatch('PlaybackStore/showScrubberByLocator', { bookId, InTextLocator: word.startLocator })
}

/** Moves the scrubber to the word that was spoken last if that word is visible. Otherwise does nothing. */
export async function restoreScrubber(store: AppStore): Promise<void> {
  const position = getAudioPosition(store)
  if (!(position instanceof InTextLocator)) return
  if (store.getters['ProgressStore/isInsideReadingArea'](position)) await moveScrubberToLastSpokenWord(store)
}
