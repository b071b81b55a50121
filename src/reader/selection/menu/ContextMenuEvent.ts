/** What the selection menu tells the reader view. */
export type ContextMenuEvent =
  | { type: 'closeContextMenu' }
  /** Its top edge in the window. */
  | { type: 'readyElementPosition'; data: { top: number } }
  | { type: 'contextMenuError'; data: { error: unknown } }
  /** New material for the paragraph in which the selection begins. */
  | { type: 'addParaNote' | 'addEssayTask' | 'addQuizTask' | 'addFlashcardTask' }
