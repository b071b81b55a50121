/**
 * The types of the events that the edit controls of a compilation emit. At present, none of them emits `ERROR`,
 * `DUPLICATE_SELECTION`, `MOVE_TO_SECTION` or `EDIT`.
 */
export const CompilationEditEvents = {
  ERROR: 'compilationError',
  OPEN_MENU: 'openMenu',
  DUPLICATE_SELECTION: 'duplicateSelection',
  SHARE_SELECTION: 'shareSelection',
  MOVE_TO_SECTION: 'moveToSection',
  REMOVE: 'remove',
  EDIT: 'edit',
  MOVE_UP: 'moveUp',
  MOVE_DOWN: 'moveDown',
} as const
