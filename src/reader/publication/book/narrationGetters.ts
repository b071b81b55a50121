import type { ReadStore } from '@/core/readerStore'
import type { BookState } from '@/reader/publication/book/BookState'
import { findParagraphIndex } from '@/reader/publication/book/contentGetters'
import type { AlignmentIndexEntry, ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'

/**
 * Getters of `BookStore` for the narration: which paragraphs are narrated, their word times, audio files and pauses.
 * `_publicationId` is ignored, because the store contains only the open book. The parameter exists because the getters
 * must have the same types as those of `CompilationsStore`: see `TypeStoreGetters`.
 */
export const narrationGetters = {
  getAlignmentIndexMap: (state: BookState): Readonly<Record<string, AlignmentIndexEntry>> =>
    state.alignmentIndexMap,
  getAlignment: (state: BookState): Readonly<Record<string, ParagraphAlignment>> => state.alignment,
  /** Returns the word times of a paragraph if they are loaded. `isElementVoiced` returns whether it has any. */
  getParagraphAlignment:
    (state: BookState) =>
    (_publicationId: string, paraId: string): ParagraphAlignment | undefined =>
      state.alignment[paraId],
  getParagraphAlignmentIndex:
    (state: BookState) =>
    (_publicationId: string, paraId: string): AlignmentIndexEntry | undefined =>
      state.alignmentIndexMap[paraId],
  isElementVoiced:
    (state: BookState) =>
    (_publicationId: string, paraId: string): boolean =>
      paraId in state.alignmentIndexMap,
  getFirstAudioParagraph: (state: BookState) => (): string => state.alignmentIndex[0]?.id ?? '',
  getNextVoicedParaId:
    (state: BookState) =>
    (_publicationId: string, paraId: string): string | null => {
      const position = findParagraphIndex(state, paraId)
      if (position < 0) return null
      return state.content.slice(position + 1).find(({ id }) => id in state.alignmentIndexMap)?.id ?? null
    },
  /** Despite the name, these are the stored names of the audio files, not URLs. */
  getAudioLinks: (state: BookState) => (): Readonly<Record<string, string>> => state.audioLinks,
  getAudioLink:
    (state: BookState) =>
    (_publicationId: string, paraId: string): string | undefined =>
      state.audioLinks[paraId],
  /** Returns the paragraph itself. In a compilation, an excerpt and its audio have different ids. */
  getAudioParaId:
    (_state: BookState) =>
    (paraId: string): string =>
      paraId,
  getPauseMsByParaId:
    (state: BookState) =>
    (paraId: string): number =>
      1000 * (state.pauseMap[paraId]?.pause ?? 0),
  /** The number of pauses. Callers only use it as a condition. */
  hasPauseMap: (state: BookState): number => Object.keys(state.pauseMap).length,
  isAudioReady: (_state: BookState, store: ReadStore) => (): boolean =>
    store.getters['BookStore/isContentReady'] &&
    Object.keys(store.getters['BookStore/getAudioLinks']()).length > 0,
}
