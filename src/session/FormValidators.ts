import { validateNameByPattern } from '@/controls/fields/FormValidation'

/** What the forms accept of a person's name and address, and how long it may be. */
export const FormValidators = {
  isNameValid: validateNameByPattern,
  isEmail: (text: string): boolean => /^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/.test(text),
  nameMaxLength: 100,
  emailMaxLength: 100,
}
