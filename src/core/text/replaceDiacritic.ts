import { replaceArabicDiacritic } from '@/core/text/replaceArabicDiacritic'
import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'

const rules = new Map([
  ['en', replaceLatinDiacritic],
  ['pt', replaceLatinDiacritic],
  ['ar', replaceArabicDiacritic],
  ['fa', replaceArabicDiacritic],
])

/** Without a rule for the language a text comes back as it is. */
export const replaceDiacritic = (text: string, language: string): string =>
  rules.get(language)?.(text) ?? text
