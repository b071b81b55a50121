/** Reports that the editor wants to save or discard their changes to a library set. */
export interface PersistEvent {
  type: 'cancelChange' | 'saveChange'
}
