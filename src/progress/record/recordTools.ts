// Everything that only the reader needs. Import it through `loadRecordTools`, so that other pages load without it.
export { createParagraphFields } from '@/progress/record/createParagraphFields'
export { fetchRemoteProgress } from '@/progress/record/fetchRemoteProgress'
export { highlightReadParagraph, highlightReadWord } from '@/progress/record/highlightReadText'
export { ReadingRecord } from '@/progress/record/ReadingRecord'
export { progressStorage } from '@/progress/record/progressStorage'
