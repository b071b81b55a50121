import type { ReadStore } from '@/core/readerStore'

/** In ms. These pauses are used for books without a pause map. */
const PAUSE_AT_CHAPTER = 2500
const PAUSE_AT_PARAGRAPH = 1000

/** Returns how long the player must pause between the audio files of a paragraph and the next one, in ms. */
export function getPauseAfter(store: ReadStore, paraId: string, nextParaId: string | undefined): number {
  const { getters } = store
  if (getters['PublicationStore/hasPauseMap']) return getters['PublicationStore/getPauseMsByParaId'](paraId)
  const meta = getters['PublicationStore/getMeta']()
  // If the silence was not trimmed, the audio files already contain the pauses.
  const isTrimmed = meta && 'bookHasTrimmedSilence' in meta && meta.bookHasTrimmedSilence
  if (!isTrimmed || !nextParaId) return 0
  return [paraId, nextParaId].some(getters['BookStore/isChapter']) ? PAUSE_AT_CHAPTER : PAUSE_AT_PARAGRAPH
}
