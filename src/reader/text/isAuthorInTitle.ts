import { EnglishTextUtils } from '@/core/text/EnglishTextUtils'

const toLatinLetters = (text: string): string =>
  EnglishTextUtils.replaceDiacritic(text)
    .replace(/\P{Script=Latin}/gu, '')
    .toLowerCase()

/** Returns whether the title of an English book contains its author's name, which then need not be shown next to it. */
export function isAuthorInTitle(author: unknown, title: unknown, language: string): boolean {
  if (language !== 'en' || typeof author !== 'string' || typeof title !== 'string') return false
  const latinAuthor = toLatinLetters(author)
  return latinAuthor !== '' && toLatinLetters(title).includes(latinAuthor)
}
