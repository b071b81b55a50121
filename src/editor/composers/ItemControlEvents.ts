/** The types of the events that report what an editor does with a list that they compose. */
export const ItemControlEvents = {
  SELECTED_ITEM: 'selectedItem',
  UPDATE_SYLLABUS_INFO: 'updateSyllabusInfo',
  MOVE_ITEM_UP: 'moveItemUp',
  MOVE_ITEM_DOWN: 'moveItemDown',
  START_EDIT_ITEM: 'startEditItem',
  CANCEL_EDIT_ITEM: 'cancelEditItem',
  UPDATE_ITEM: 'updateItem',
  DELETE_ITEM: 'deleteItem',
} as const

/** An event that concerns a single item. */
export interface ItemControlEvent {
  type: Exclude<(typeof ItemControlEvents)[keyof typeof ItemControlEvents], 'updateSyllabusInfo'>
  data: { id: string }
}
