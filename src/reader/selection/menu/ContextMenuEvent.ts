/** Emitted by the selection menu. */
export type ContextMenuEvent =
  | { type: 'closeContextMenu' }
  /** The menu is visible. `top` is its distance from the upper edge of the window, in px. */
  | { type: 'readyElementPosition'; data: { top: number } }
  | { type: 'contextMenuError'; data: { error: unknown } }
  /** Requests to add study material to the first selected paragraph. */
  | { type: 'addParaNote' | 'addEssayTask' | 'addQuizTask' | 'addFlashcardTask' }
