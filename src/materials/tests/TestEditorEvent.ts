/** What the editor of a test tells the reader view. */
export const TestEditorEvents = { CLOSE: 'close', ERROR: 'testEditorError' } as const

export type TestEditorEvent =
  { type: typeof TestEditorEvents.CLOSE } | { type: typeof TestEditorEvents.ERROR; data: { error: unknown } }
