import { validateNameByPattern } from '@/controls/fields/FormValidation'

/** What the forms accept of a person's name, address and password, and how long it may be. */
export const FormValidators = {
  isNameValid: validateNameByPattern,
  isEmail: (text: string): boolean => /^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/.test(text),
  isWithoutSpaces: (text: string): boolean => !/\s/.test(text),
  hasPasswordValidFormat: (text: string): boolean => /^(?=.*[A-Z])[\dA-Za-z!@#$%^&*]{8,}$/.test(text),
  nameMaxLength: 100,
  emailMaxLength: 100,
  passwordMaxLength: 25,
}
