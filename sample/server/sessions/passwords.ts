import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { FormValidators } from '@/session/FormValidators'

export interface PasswordHash {
  salt: string
  hash: string
}

const HASH_BYTES = 32
/** Is used instead of the hash if an account does not exist or has no password. */
const placeholderHash: PasswordHash = { salt: '', hash: '00'.repeat(HASH_BYTES) }

const deriveKey = promisify<string, string, number, Buffer>(scrypt)

export const isValidNewPassword = (password: string): boolean =>
  FormValidators.hasPasswordValidFormat(password) && password.length <= FormValidators.passwordMaxLength

export async function hashPassword(password: string): Promise<PasswordHash> {
  const salt = randomBytes(16).toString('hex')
  return { salt, hash: (await deriveKey(password, salt, HASH_BYTES)).toString('hex') }
}

/**
 * Checks a password. This takes equally long if there is no stored hash, so that the response time does not reveal
 * whether an account exists.
 */
export async function isCorrectPassword(
  password: string,
  stored: PasswordHash | undefined,
): Promise<boolean> {
  const { salt, hash } = stored ?? placeholderHash
  const key = await deriveKey(password, salt, HASH_BYTES)
  return timingSafeEqual(key, Buffer.from(hash, 'hex')) && stored !== undefined
}
