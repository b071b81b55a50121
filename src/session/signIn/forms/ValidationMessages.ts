import { translationKey } from '@/i18n/LocalizationService'

/** The message keys of the errors in forms. */
export const ValidationMessages = {
  NAME_IS_EMPTY: translationKey('ValidationError.Register.name.empty'),
  NAME_IS_NON_LATIN: translationKey('ValidationError.Register.name.wrongFormat'),
  EMAIL_IS_EMPTY: translationKey('ValidationError.loginEmail'),
  EMAIL_IS_INVALID: translationKey('ValidationError.email'),
  EMAIL_IS_EXISTS: translationKey('ValidationError.Register.email.alreadyRegistered'),
  EMAIL_IS_ADDED: translationKey('ValidationError.email.alreadyAdded'),
  EMAIL_IS_NOT_FOUND: translationKey('ValidationError.resetPasswordServerCheck.label'),
  PASSWORD_IS_INCORRECT: translationKey('ValidationError.password'),
  PASSWORD_IS_EMPTY: translationKey('ValidationError.loginPassword'),
  PASSWORD_MISMATCH: translationKey('ValidationError.passwordsMismatch.label'),
  COMBINATION_IS_INVALID: translationKey('ValidationError.invalidLoginPasswordCombination'),
} as const
