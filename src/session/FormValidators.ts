import { validateNameByPattern } from '@/controls/fields/FormValidation'

/** Rules for the name, email address and password in forms. The sample server applies them, too. */
export const FormValidators = {
  isNameValid: validateNameByPattern,
  isEmail: (text: string): boolean => /^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/.test(text),
  isWithoutSpaces: (text: string): boolean => !/\s/.test(text),
  hasPasswordValidFormat: (text: string): boolean => /^(?=.*[A-Z])[\dA-Za-z!@#$%^&*]{8,}$/.test(text),
  nameMaxLength: 100,
  emailMaxLength: 100,
  passwordMaxLength: 25,
}
