/** The types of the events that the test editor emits to the reader. */
export const TestEditorEvents = { CLOSE: 'close', ERROR: 'testEditorError' } as const

export type TestEditorEvent =
  { type: typeof TestEditorEvents.CLOSE } | { type: typeof TestEditorEvents.ERROR; data: { error: unknown } }
