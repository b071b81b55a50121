export const ChangeTaskTypes = {
  DELETE: 'delete',
  ADD: 'add',
  CHANGE: 'change',
  CANCEL: 'cancel',
} as const

export type ChangeTaskType = (typeof ChangeTaskTypes)[keyof typeof ChangeTaskTypes]
