import type { IconName } from '@/controls/icons/icons'

/** Props of `KvBaseTextField` and `KvBaseTextArea`, the simple text fields that do not use Vuetify. */
export interface KvField {
  label?: string
  /** The id of the field, to which its label refers. By default, it is generated. */
  labelName?: string
  hint?: string
  /** The maximum length, shown next to the current length. */
  counter?: string | number
  outlined?: boolean
  dense?: boolean
  disabled?: boolean
  readonly?: boolean
  errorMessages?: string[]
  prependInnerIcon?: IconName
  /** The icon of a button at the end of the field. It is shown while the field contains text. */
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
