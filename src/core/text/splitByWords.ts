import { QUOTATION_MARKS } from '@/core/text/replaceLatinDiacritic'

const nonWordCharacters = new RegExp(`[^\\p{Script=Latin}0-9${QUOTATION_MARKS}-]+`, 'gu')

/** Splits a text into words. They consist of Latin letters, digits, quotation marks and hyphens. */
export const splitByWords = (text: string): string[] =>
  text
    .replace(nonWordCharacters, ' ')
    .replace(/(^| )-/g, ' ')
    .split(/\s+/)
    .filter(Boolean)
