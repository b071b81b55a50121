import { useAttrs } from 'vue'
import { shortUuid } from '@/core/utilities/identifiers'

/** The line above a field: its label, and the length of its text with the limit. */
export interface InputLabelModel {
  label?: string
  /** The id of the field to which the label belongs. */
  labelName: string
  counter?: number | string
  inputTextLength?: number
}

/** Returns the `id` that the caller has set, or a random one. */
export function useFieldId(): string {
  const { id } = useAttrs()
  return typeof id === 'string' ? id : `name-${shortUuid()}`
}
