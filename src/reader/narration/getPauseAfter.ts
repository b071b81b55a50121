import type { ReadStore } from '@/core/readerStore'

const PAUSE_AT_CHAPTER = 2500
const PAUSE_AT_PARAGRAPH = 1000

/** How long the narrator is silent between two paragraphs, in ms. */
export function getPauseAfter(store: ReadStore, paraId: string, nextParaId: string | undefined): number {
  const { getters } = store
  if (getters['PublicationStore/hasPauseMap']) return getters['PublicationStore/getPauseMsByParaId'](paraId)
  const meta = getters['PublicationStore/getMeta']()
  const isTrimmed = meta && 'bookHasTrimmedSilence' in meta && meta.bookHasTrimmedSilence
  if (!isTrimmed || !nextParaId) return 0
  return [paraId, nextParaId].some(getters['BookStore/isChapter']) ? PAUSE_AT_CHAPTER : PAUSE_AT_PARAGRAPH
}
