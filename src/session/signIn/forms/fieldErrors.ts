import { FormValidators } from '@/session/FormValidators'
import { ValidationMessages } from '@/session/signIn/forms/ValidationMessages'

const { isNameValid, isEmail, isWithoutSpaces, hasPasswordValidFormat } = FormValidators

/** The key of what is wrong with a field, if anything is. */
export type FieldRule = (text: string) => string | undefined

const check =
  (isValid: (text: string) => boolean, emptyKey: string, invalidKey: string): FieldRule =>
  (text) => {
    if (!text) return emptyKey
    return isValid(text) ? undefined : invalidKey
  }

export const findNameError = check(
  isNameValid,
  ValidationMessages.NAME_IS_EMPTY,
  ValidationMessages.NAME_IS_NON_LATIN,
)

export const findEmailError = check(
  isEmail,
  ValidationMessages.EMAIL_IS_EMPTY,
  ValidationMessages.EMAIL_IS_INVALID,
)

/** Passwords of old may have any form. */
export const findPasswordError = check(
  isWithoutSpaces,
  ValidationMessages.PASSWORD_IS_EMPTY,
  ValidationMessages.PASSWORD_IS_INCORRECT,
)

export const findNewPasswordError = check(
  hasPasswordValidFormat,
  ValidationMessages.PASSWORD_IS_EMPTY,
  ValidationMessages.PASSWORD_IS_INCORRECT,
)
