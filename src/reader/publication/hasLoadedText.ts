import type { ReadStore } from '@/core/readerStore'

/** Whether any text of the open publication has come. */
export const hasLoadedText = ({ getters }: ReadStore): boolean =>
  getters['PublicationStore/getParagraphItems'].some(({ paragraph }) => paragraph)
