import type { IconName } from '@/controls/icons/icons'

/** What the application's own text fields have in common. */
export interface KvField {
  label?: string
  /** The id of the field to which the label points; it has one of its own otherwise. */
  labelName?: string
  hint?: string
  counter?: string | number
  outlined?: boolean
  dense?: boolean
  disabled?: boolean
  readonly?: boolean
  errorMessages?: string[]
  prependInnerIcon?: IconName
  appendIcon?: IconName
  /** Says what the button with that icon does. */
  appendLabel?: string
}

/** What the browser's own field takes as it is. */
export interface KvInput {
  name?: string
  placeholder?: string
  maxlength?: number
  autocomplete?: string
  trim?: boolean
}
