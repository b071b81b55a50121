import { findPasswordErrors } from '@/account/settings/findPasswordErrors'

type TypedPasswords = Parameters<typeof findPasswordErrors>[0]

const messages: Record<string, string> = {
  currentPasswordIsEmpty: 'ValidationError.Register.password.incorrect',
  wrongFormat: 'ValidationError.password',
  newPassSameAsOld: 'ValidationError.Register.password.shouldNotMatch',
  passwordsMismatch: 'ValidationError.Register.password.mismatch',
}

/** The account page's rules in the words of the profile popup, where a confirmation alone counts too. */
export function findProfilePasswordErrors(
  typed: TypedPasswords,
  hasPassword: boolean,
): Partial<Record<keyof TypedPasswords, string>> {
  const isEmpty = 'ValidationError.Register.password.incorrect'
  if (typed.confirmation && !typed.current && !typed.new) {
    return { current: hasPassword ? isEmpty : undefined, new: isEmpty }
  }
  const found = Object.entries(findPasswordErrors(typed, hasPassword))
  const errors = Object.fromEntries(found.map(([field, error]) => [field, error && messages[error]]))
  return typed.current && !typed.new ? { ...errors, new: isEmpty } : errors
}
