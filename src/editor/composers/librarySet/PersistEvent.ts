/** What becomes of the changes of a library set. */
export interface PersistEvent {
  type: 'cancelChange' | 'saveChange'
}
