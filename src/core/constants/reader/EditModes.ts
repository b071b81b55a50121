export const EditModes = {
  ADD: 'add',
  EDIT: 'edit',
} as const

export type EditMode = (typeof EditModes)[keyof typeof EditModes]
