import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

export interface PasswordHash {
  salt: string
  hash: string
}

const derive = promisify<string, string, number, Buffer>(scrypt)

export async function hashPassword(password: string): Promise<PasswordHash> {
  const salt = randomBytes(16).toString('hex')
  return { salt, hash: (await derive(password, salt, 32)).toString('hex') }
}

export async function isCorrectPassword(
  password: string,
  stored: PasswordHash | undefined,
): Promise<boolean> {
  // The same work for an unknown account: the time of the answer tells nothing.
  const { salt, hash } = stored ?? { salt: '', hash: '00'.repeat(32) }
  return timingSafeEqual(await derive(password, salt, 32), Buffer.from(hash, 'hex')) && stored !== undefined
}
