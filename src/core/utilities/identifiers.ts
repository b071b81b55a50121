import { createRandomText } from '@/core/utilities/createRandomText'

const hexDigits = '0123456789abcdef'
const urlSafeCharacters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_'

export const randomCryptoString = (length: number): string => createRandomText(urlSafeCharacters, length)

/**
 * Returns seven hexadecimal digits, the last three from 8 to b. They are unique enough for the ids of elements and
 * compilations.
 */
export const shortUuid = (): string => createRandomText(hexDigits, 4) + createRandomText('89ab', 3)

/** Returns a random UUID (version 4). `crypto.randomUUID` does not exist on http pages. */
export function uuid(): string {
  const hex = (length: number): string => createRandomText(hexDigits, length)
  return `${hex(8)}-${hex(4)}-4${hex(3)}-${createRandomText('89ab', 1)}${hex(3)}-${hex(12)}`
}
