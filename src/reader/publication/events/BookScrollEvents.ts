/** The types of the events that `BookScroll` emits. The first three are also the `type` of errors that are thrown. */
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
