/**
 * The types of the events that `BookScroll` emits. There are two exceptions: `ERROR_EMPTY_CONTENT` is the `type` of a
 * thrown error, and `METABLOCK_ERROR` is emitted by the book header.
 */
export const BookScrollEvents = {
  ERROR: 'bookScrollError',
  ERROR_EMPTY_CONTENT: 'bookScrollErrorEmptyContent',
  METABLOCK_ERROR: 'metablockError',
  ON_ITEM_CLICK: 'onItemClick',
  ON_READING_AREA_CHANGE: 'onReadingAreaChange',
  OPEN_COMPILATION_EDIT_MENU: 'openCompilationEditMenu',
  MATERIAL_EVENT: 'materialEvent',
  REOPEN_ON_ROTATE: 'reopenOnRotate',
  DATA_FETCHED: 'dataFetched',
  STABLE: 'stable',
  STOP: 'stop',
  COPY_EVENT: 'copyHotkeyEvent',
  SPACE_PRESSED_EVENT: 'spaceHotkeyEvent',
} as const
