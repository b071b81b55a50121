/** The buttons of the text editor, and the events that they cause. */
export const SaveBackActions = {
  SAVE: 'save',
  BACK: 'back',
} as const
