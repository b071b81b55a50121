export const SaveBackActions = {
  SAVE: 'save',
  BACK: 'back',
} as const

export type SaveBackAction = (typeof SaveBackActions)[keyof typeof SaveBackActions]
