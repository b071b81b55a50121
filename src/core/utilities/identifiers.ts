import { randomText } from '@/core/utilities/randomText'

const hexDigits = '0123456789abcdef'
const urlSafeSigns = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_'

export const randomCryptoString = (length: number): string => randomText(urlSafeSigns, length)

export const shortUuid = (): string => randomText(hexDigits, 4) + randomText('89ab', 3)

/** A random UUID; `crypto.randomUUID` is missing on plain http pages. */
export function uuid(): string {
  const hex = (length: number): string => randomText(hexDigits, length)
  return `${hex(8)}-${hex(4)}-4${hex(3)}-${randomText('89ab', 1)}${hex(3)}-${hex(12)}`
}
