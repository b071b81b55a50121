import { randomText } from '@/core/utilities/randomText'

/** What stands above a field: its label, and the length of its text against the limit. */
export interface InputLabelModel {
  label?: string
  /** The id of the field to which the label points. */
  labelName: string
  counter?: number | string
  inputTextLength?: number
}

export const createLabelName = (): string =>
  `name-${randomText('0123456789abcdef', 4)}${randomText('89ab', 3)}`
