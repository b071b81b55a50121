import { omitBy } from 'es-toolkit'

const passwordFields = ['password', 'currentPassword', 'newPassword', 'passwordConfirmation', 'passwordHash']

/** For every place where a user record is kept. */
export const omitPasswords = <T extends object>(record: T): Partial<T> =>
  omitBy(record, (_value, field) => passwordFields.includes(String(field)))
