import type { IconName } from '@/controls/icons/icons'

/** Props of the text fields that do not use Vuetify. */
export interface KvField {
  label?: string
  /** The id of the field, to which its label refers. By default, it is generated. */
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
  /** For screen readers: what the button with `appendIcon` does. */
  appendLabel?: string
}

/** Attributes of the `<input>` or `<textarea>`, except for `trim`. */
export interface KvInput {
  name?: string
  placeholder?: string
  maxlength?: number
  autocomplete?: string
  /** Removes spaces at both ends of the text. */
  trim?: boolean
}
