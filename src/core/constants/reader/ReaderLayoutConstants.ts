/** Heights in px, and CSS classes of elements in the reader. */
export const ReaderLayoutConstants = {
  TOOLBAR_HEIGHT: 64,
  PROGRESS_TOOLBAR_HEIGHT: 48,
  SELECTIONS_CLASS: 'book-text-selection',
  SCROLL_ITEM_WRAPPER_CLASS: 'item-wrapper',
  CONTEXT_MENU: 'context-menu',
  SELECTION_COMMON_CONTAINER_CLASS: 'selection-common-container',
} as const
