import { FormValidators } from '@/session/FormValidators'

interface TypedPasswords {
  current: string
  new: string
  confirmation: string
}

/** Parts of message keys; a password is changed as soon as anything of it was typed. */
export function findPasswordErrors(
  typed: TypedPasswords,
  hasPassword: boolean,
): Partial<Record<keyof TypedPasswords, string>> {
  if (!typed.current && !typed.new) return {}
  const isFormatRight = FormValidators.hasPasswordValidFormat(typed.new)
  const newError = typed.new === typed.current ? 'newPassSameAsOld' : undefined
  return {
    current: hasPassword && !typed.current ? 'currentPasswordIsEmpty' : undefined,
    new: isFormatRight ? newError : 'wrongFormat',
    confirmation: typed.confirmation === typed.new ? undefined : 'passwordsMismatch',
  }
}
