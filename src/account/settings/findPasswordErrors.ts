import { FormValidators } from '@/session/FormValidators'

interface EnteredPasswords {
  current: string
  new: string
  confirmation: string
}

/**
 * Returns the errors of the three password fields, as parts of message keys. There are none if the current and the new
 * password are empty, because the user then does not want to change the password.
 */
export function findPasswordErrors(
  entered: EnteredPasswords,
  hasPassword: boolean,
): Partial<Record<keyof EnteredPasswords, string>> {
  if (!entered.current && !entered.new) return {}
  const isFormatValid = FormValidators.hasPasswordValidFormat(entered.new)
  const repetitionError = entered.new === entered.current ? 'newPassSameAsOld' : undefined
  return {
    current: hasPassword && !entered.current ? 'currentPasswordIsEmpty' : undefined,
    new: isFormatValid ? repetitionError : 'wrongFormat',
    confirmation: entered.confirmation === entered.new ? undefined : 'passwordsMismatch',
  }
}
