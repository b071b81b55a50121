export const SectionsMenuEvents = {
  ITEM_SELECTED: 'itemSelected',
} as const
