import { useAttrs } from 'vue'
import { shortUuid } from '@/core/utilities/identifiers'

/** What stands above a field: its label, and the length of its text against the limit. */
export interface InputLabelModel {
  label?: string
  /** The id of the field to which the label points. */
  labelName: string
  counter?: number | string
  inputTextLength?: number
}

/** Stays the same as long as the field lives; a caller's own id wins. */
export function useFieldId(): string {
  const { id } = useAttrs()
  return typeof id === 'string' ? id : `name-${shortUuid()}`
}
