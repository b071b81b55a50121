import { nextTick } from 'vue'
import type { AppStore } from '@/core/readerStore'
import { InTextLocator } from '@/reader/text/LocatorModel'

/** Puts the mark back on the word that was heard last, when that word is on the screen. */
export async function restoreScrubber(store: AppStore): Promise<void> {
  const { getters } = store
  const bookId = getters['OpenParameterStore/getPublicationId']
  const position = getters['ProgressStore/getCurrentAudioPosition']({
    type: getters['OpenParameterStore/getPublicationType'],
    publicationId: bookId,
  })
  if (!(position instanceof InTextLocator) || !getters['ProgressStore/isInsideReadingArea'](position)) return
  await store.dispatch('PlaybackStore/hideScrubber')
  await nextTick()
  await store.dispatch('PlaybackStore/showScrubberByLocator', { bookId, InTextLocator: position })
}
