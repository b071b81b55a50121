/*
 * Checks that `splitSlug` takes the part after the last underscore as the language only if it is
 * in the list, unlike "case" in "snake_case".
 */
import { expect, test } from 'vitest'
import { splitSlug } from '@/library/catalogue/splitSlug'

test.each([
  ['history', ['de'], 'history', ''],
  ['snake_case', ['de'], 'snake_case', ''],
  ['snake_case_de', ['de'], 'snake_case', 'de'],
  ['العائلة_ar', ['ar', 'de'], 'العائلة', 'ar'],
  ['', ['de'], '', ''],
])(
  'the slug "%s" with the languages %j has the name "%s" and the language "%s"',
  (slug, languages, name, language) => {
    expect(splitSlug(slug, languages)).toEqual({ name, language })
  },
)
