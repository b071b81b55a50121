import { expect, test } from 'vitest'
import { splitSlug } from '@/library/catalogue/splitSlug'

test.each([
  ['history', ['de'], 'history', ''],
  ['snake_case', ['de'], 'snake_case', ''],
  ['snake_case_de', ['de'], 'snake_case', 'de'],
  ['العائلة_ar', ['ar', 'de'], 'العائلة', 'ar'],
  ['', ['de'], '', ''],
])('"%s" with the languages %s is "%s" in "%s"', (slug, languages, name, language) => {
  expect(splitSlug(slug, languages)).toEqual({ name, language })
})
