import { expect, test } from 'vitest'
import { splitSlug } from '@/library/catalogue/splitSlug'

test.each([
  ['history', undefined, 'history', ''],
  ['history_de', undefined, 'history', 'de'],
  ['snake_case', ['de'], 'snake_case', ''],
  ['snake_case_de', ['de'], 'snake_case', 'de'],
  ['العائلة_ar', ['ar', 'de'], 'العائلة', 'ar'],
  ['', undefined, '', ''],
])('"%s" with the languages %s is "%s" in "%s"', (slug, languages, name, language) => {
  expect(splitSlug(slug, languages)).toEqual({ name, language })
})
