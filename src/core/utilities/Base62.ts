const alphabet = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'

function toBase62(value: number): string {
  let rest = Math.abs(value)
  let digits = ''
  do {
    digits = alphabet.charAt(rest % 62) + digits
    rest = Math.floor(rest / 62)
  } while (rest > 0)
  return value < 0 ? `-${digits}` : digits
}

export const Base62 = {
  toBase62,

  /** Not a number when a sign is no digit. */
  fromBase62(text: string): number {
    const isNegative = text.startsWith('-')
    const value = [...text.slice(isNegative ? 1 : 0)].reduce((sum, sign) => {
      const digit = alphabet.indexOf(sign)
      return digit < 0 ? NaN : sum * 62 + digit
    }, 0)
    return isNegative ? 0 - value : value
  },

  /** The slug of an author who has none; a 32-bit hash, so the same text always gives the same slug. */
  stringToBase62(text: string): string {
    if (!text) return ''
    let hash = 0
    for (let at = 0; at < text.length; at += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0
    return toBase62(Math.abs(hash))
  },
}
