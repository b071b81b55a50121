type RecordTools = typeof import('@/progress/record/recordTools')

let tools: RecordTools | undefined

/** What works on the ranges of a book comes with the reader: cards and menus need sums only. */
export const loadRecordTools = async (): Promise<RecordTools> =>
  (tools ??= await import('@/progress/record/recordTools'))

/** There for everybody who runs while a book is open. */
export const getRecordTools = (): RecordTools | undefined => tools
