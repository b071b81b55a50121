/** What the user wants to do with a paragraph note or an exercise. */
export const ChangeTaskTypes = {
  DELETE: 'delete',
  ADD: 'add',
  CHANGE: 'change',
  CANCEL: 'cancel',
} as const

export type ChangeTaskType = (typeof ChangeTaskTypes)[keyof typeof ChangeTaskTypes]
