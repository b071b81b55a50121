import type { ReadStore } from '@/core/readerStore'

/** Returns whether the text of at least one paragraph of the open publication is loaded. */
export const hasLoadedText = ({ getters }: ReadStore): boolean =>
  getters['PublicationStore/getParagraphItems'].some(({ paragraph }) => paragraph)
