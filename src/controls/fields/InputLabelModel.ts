import { useAttrs } from 'vue'
import { shortUuid } from '@/core/utilities/identifiers'

/** What is shown above a field: its label, and a counter such as "12 / 100". */
export interface InputLabelModel {
  label?: string
  /** The id of the field to which the label belongs. */
  labelName: string
  /** The maximum length of the text. Without it, there is no counter. */
  counter?: number | string
  inputTextLength?: number
}

/** Returns the `id` that the caller has set, or a random one. */
export function useFieldId(): string {
  const { id } = useAttrs()
  return typeof id === 'string' ? id : `name-${shortUuid()}`
}
