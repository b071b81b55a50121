import type { Router } from 'vue-router'
import type { AppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** Scrolls to the word that is being spoken and returns its locator. Does nothing if there is none. */
export async function scrollToSpokenWord(
  store: AppStore,
  router: Router,
): Promise<InTextRangeLocator | undefined> {
  const word = deserialize(store.getters['PlaybackStore/getCurrentLocator'] ?? '')
  if (!(word instanceof InTextRangeLocator)) return undefined
  await PublicationScrollLogicService.scrollByLocator(store, router, word)
  return word
}
