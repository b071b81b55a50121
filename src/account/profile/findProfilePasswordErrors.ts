import { findPasswordErrors } from '@/account/settings/findPasswordErrors'

type EnteredPasswords = Parameters<typeof findPasswordErrors>[0]

const INCORRECT = 'ValidationError.Register.password.incorrect'

/** The message keys of the profile popup, by the errors of the account page. */
const messageKeys: Record<string, string> = {
  currentPasswordIsEmpty: INCORRECT,
  wrongFormat: 'ValidationError.password',
  newPassSameAsOld: 'ValidationError.Register.password.shouldNotMatch',
  passwordsMismatch: 'ValidationError.Register.password.mismatch',
}

/**
 * Returns the message keys of the errors in the three password fields. The rules are those of the account page, but a
 * confirmation without a new password is an error too.
 */
export function findProfilePasswordErrors(
  entered: EnteredPasswords,
  hasPassword: boolean,
): Partial<Record<keyof EnteredPasswords, string>> {
  // `findPasswordErrors` ignores the confirmation if the other two fields are empty.
  if (entered.confirmation && !entered.current && !entered.new) {
    return { current: hasPassword ? INCORRECT : undefined, new: INCORRECT }
  }
  const found = Object.entries(findPasswordErrors(entered, hasPassword))
  const errors = Object.fromEntries(found.map(([field, error]) => [field, error && messageKeys[error]]))
  // On the account page, a missing new password has the wrong format. Here, it is called incorrect.
  return entered.current && !entered.new ? { ...errors, new: INCORRECT } : errors
}
