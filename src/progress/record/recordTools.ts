// The parts of this folder that only the reader needs. Import them through `loadRecordTools`, so that other pages don't
// have to load them.
export { createParagraphFields } from '@/progress/record/createParagraphFields'
export { fetchRemoteProgress } from '@/progress/record/fetchRemoteProgress'
export { highlightReadParagraph, highlightReadWord } from '@/progress/record/highlightReadText'
export { ReadingRecord } from '@/progress/record/ReadingRecord'
export { progressStorage } from '@/progress/record/progressStorage'
