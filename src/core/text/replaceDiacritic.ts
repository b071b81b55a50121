import { replaceArabicDiacritic } from '@/core/text/replaceArabicDiacritic'
import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'

const rules = new Map([
  ['en', replaceLatinDiacritic],
  ['pt', replaceLatinDiacritic],
  ['ar', replaceArabicDiacritic],
  ['fa', replaceArabicDiacritic],
])

/** Replaces or removes accents and other diacritics. Text in a language without a rule stays unchanged. */
export const replaceDiacritic = (text: string, language: string): string =>
  rules.get(language)?.(text) ?? text
