import type { ReadStore } from '@/core/readerStore'

/** Whether any text of the open publication has come. */
export const isTextHere = ({ getters }: ReadStore): boolean =>
  getters['PublicationStore/getParagraphItems'].some(({ paragraph }) => paragraph)
