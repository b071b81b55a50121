type RecordTools = typeof import('@/progress/record/recordTools')

let tools: RecordTools | undefined

/** Loads the code that works on single reading records. Only the reader needs it: other pages only show totals. */
export const loadRecordTools = async (): Promise<RecordTools> =>
  (tools ??= await import('@/progress/record/recordTools'))

/** For code that can't wait. Always defined while a book is open, because the reader loads the tools first. */
export const getRecordTools = (): RecordTools | undefined => tools
