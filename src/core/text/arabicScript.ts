const phoneticCodes = new Map(
  Object.entries({
    1: 'فبbfpvw',
    2: 'خجزسصظقكcgjkqsxz',
    3: 'تثدذضطdt',
    4: 'لl',
    5: 'منmn',
    6: 'رr',
  }).flatMap(([code, letters]) => [...letters].map((letter) => [letter, code])),
)

export const findArabicWords = (text: string): string[] => text.match(/[\p{Script=Arabic}\p{M}]+/gu) ?? []

/** Returns a phonetic code of four digits. Words that sound similar have the same code. Vowels do not count. */
export function getArabicPhoneme(word: string): string {
  let code = ''
  for (const letter of word.replace(/^[\u0625\u0622\u0623\u0627]/, '').replace(/^[aeiouy']+/, '')) {
    const digit = phoneticCodes.get(letter)
    if (digit && !code.endsWith(digit)) code += digit
  }
  return code && `${code}000`.slice(0, 4)
}
