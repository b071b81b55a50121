import { FormValidators } from '@/session/FormValidators'
import { ValidationMessages } from '@/session/signIn/forms/ValidationMessages'

const { isNameValid, isEmail, isWithoutSpaces, hasPasswordValidFormat } = FormValidators

/** Returns the message key of a field's error, or undefined if the text is valid. */
export type FieldRule = (text: string) => string | undefined

const createRule =
  (isValid: (text: string) => boolean, emptyKey: string, invalidKey: string): FieldRule =>
  (text) => {
    if (!text) return emptyKey
    return isValid(text) ? undefined : invalidKey
  }

export const findNameError = createRule(
  isNameValid,
  ValidationMessages.NAME_IS_EMPTY,
  ValidationMessages.NAME_IS_NON_LATIN,
)

export const findEmailError = createRule(
  isEmail,
  ValidationMessages.EMAIL_IS_EMPTY,
  ValidationMessages.EMAIL_IS_INVALID,
)

/** For signing in. Passwords that are older than today's rules must still be accepted. */
export const findPasswordError = createRule(
  isWithoutSpaces,
  ValidationMessages.PASSWORD_IS_EMPTY,
  ValidationMessages.PASSWORD_IS_INCORRECT,
)

/** For choosing a new password. */
export const findNewPasswordError = createRule(
  hasPasswordValidFormat,
  ValidationMessages.PASSWORD_IS_EMPTY,
  ValidationMessages.PASSWORD_IS_INCORRECT,
)
