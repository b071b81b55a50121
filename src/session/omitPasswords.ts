import { omitBy } from 'es-toolkit'

const PASSWORD_FIELDS = ['password', 'currentPassword', 'newPassword', 'passwordConfirmation', 'passwordHash']

/** Removes all passwords from a user record. Call it before a record is stored. */
export const omitPasswords = <T extends object>(record: T): Partial<T> =>
  omitBy(record, (_value, field) => PASSWORD_FIELDS.includes(String(field)))
