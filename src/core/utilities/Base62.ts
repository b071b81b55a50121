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

  /** Returns NaN if the text contains a character that is not a base-62 digit. */
  fromBase62(text: string): number {
    const isNegative = text.startsWith('-')
    const value = [...text.slice(isNegative ? 1 : 0)].reduce((sum, character) => {
      const digit = alphabet.indexOf(character)
      return digit < 0 ? NaN : sum * 62 + digit
    }, 0)
    // `-value` would return -0 for the text "-0".
    return isNegative ? 0 - value : value
  },

  /** Creates the slug of an author who has none, from a 32-bit hash of the name. */
  stringToBase62(text: string): string {
    if (!text) return ''
    let hash = 0
    for (let index = 0; index < text.length; index += 1) {
      hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0
    }
    return toBase62(Math.abs(hash))
  },
}
