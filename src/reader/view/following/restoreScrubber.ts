import { nextTick } from 'vue'
import type { AppStore } from '@/core/readerStore'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** Puts the mark back on the word that was heard last, when that word is on the screen. */
export async function restoreScrubber(store: AppStore): Promise<void> {
  const { getters } = store
  const bookId = getters['OpenParameterStore/getPublicationId']
  const position = getters['ProgressStore/getCurrentAudioPosition']({
    type: getters['OpenParameterStore/getPublicationType'],
    publicationId: bookId,
  })
  if (!(position instanceof InTextLocator) || !getters['ProgressStore/isInsideReadingArea'](position)) return
  const { prefixedParagraphId: paraId } = position
  await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId })
  // Whoever has pressed play meanwhile listens somewhere else.
  if (getters['PlaybackStore/isAudioPlaying']) return
  // The position is the end of that word.
  const words = getters['PublicationStore/getParagraphAlignment'](bookId, paraId)?.[1] ?? []
  const index = getters['PublicationStore/findEndLocatorIndexInAlignment'](words, position)
  const word = deserialize(words[index] ?? '')
  if (!(word instanceof InTextRangeLocator)) return
  await store.dispatch('PlaybackStore/hideScrubber')
  await nextTick()
  await store.dispatch('PlaybackStore/showScrubberByLocator', { bookId, InTextLocator: word.startLocator })
}
