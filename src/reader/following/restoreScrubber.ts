import { nextTick } from 'vue'
import type { AppStore } from '@/core/readerStore'
import {
  deserialize,
  InTextLocator,
  InTextRangeLocator,
  type PublicationLocator,
} from '@/reader/text/LocatorModel'

/** The end of the word that was heard last. */
const getHeardPosition = ({ getters }: AppStore): PublicationLocator =>
  getters['ProgressStore/getCurrentAudioPosition']({
    type: getters['OpenParameterStore/getPublicationType'],
    publicationId: getters['OpenParameterStore/getPublicationId'],
  })

/** Puts the mark back on the word that was heard last, wherever that is. */
export async function markHeardWord(store: AppStore): Promise<void> {
  const { getters } = store
  const bookId = getters['OpenParameterStore/getPublicationId']
  const position = getHeardPosition(store)
  if (!(position instanceof InTextLocator)) return
  const { prefixedParagraphId: paraId } = position
  const hasTimes = await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId }).then(
    () => true,
    () => false,
  )
  // Without the network, for one.
  if (!hasTimes) return
  // Whoever has pressed play meanwhile listens somewhere else.
  if (getters['PlaybackStore/isAudioPlaying']) return
  const words = getters['PublicationStore/getParagraphAlignment'](bookId, paraId)?.[1] ?? []
  const index = getters['PublicationStore/findEndLocatorIndexInAlignment'](words, position)
  const word = deserialize(words[index] ?? '')
  if (!(word instanceof InTextRangeLocator)) return
  await store.dispatch('PlaybackStore/hideScrubber')
  await nextTick()
  await store.dispatch('PlaybackStore/showScrubberByLocator', { bookId, InTextLocator: word.startLocator })
}

/** The same, but only when that word is on the screen. */
export async function restoreScrubber(store: AppStore): Promise<void> {
  const position = getHeardPosition(store)
  if (!(position instanceof InTextLocator)) return
  if (store.getters['ProgressStore/isInsideReadingArea'](position)) await markHeardWord(store)
}
