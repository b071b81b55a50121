import type { ReaderParts } from '@/reader/ReaderParts'

/** Which components of other rooms the reader draws. */
export const readerParts: ReaderParts = {
  AnnotationSidebar: null,
  BaseShareControl: null,
}
