import { useAttrs } from 'vue'
import { randomText } from '@/core/utilities/randomText'

/** What stands above a field: its label, and the length of its text against the limit. */
export interface InputLabelModel {
  label?: string
  /** The id of the field to which the label points. */
  labelName: string
  counter?: number | string
  inputTextLength?: number
}

/** Stays the same as long as the field lives; a caller's own id wins. */
export function useLabelName(): string {
  const { id } = useAttrs()
  return typeof id === 'string' ? id : `name-${randomText('0123456789abcdef', 4)}${randomText('89ab', 3)}`
}
