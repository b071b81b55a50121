/*
 * Checks searches and translations with the dictionary of the sample library, which is opened once
 * because the tests only read it.
 */
import { expect, test } from 'vitest'
import { openDictionary } from './openDictionary'

const dictionary = openDictionary()

test.each([
  ['Herring', 'herring'],
  ['“sat”', 'sit'],
  ['menders', 'mender'],
  ['captain’s', 'captain'],
  ['opening', 'open'],
  ['zzz', undefined],
  ['', undefined],
])('searching the dictionary for "%s" finds the entry "%s"', (text, word) => {
  expect(dictionary.findWordRecords(text)[0]?.word).toBe(word)
})

test('words are translated from English, into English, and between two other languages', () => {
  expect(dictionary.translate('loaves', 'en', 'de')).toBe('Laib')
  expect(dictionary.translate('Zitrone', 'de', 'es')).toBe('limón')
  expect(dictionary.translate('Zitrone', 'de', 'en')).toBe('lemon')
})

test('only the beginning of a very long text is translated', () => {
  // The text is cut to 500 characters, which drops the final "a". The dots are then outer
  // punctuation and are removed, leaving "zitrone".
  expect(dictionary.translate(`Zitrone${'.'.repeat(100_000)}a`, 'de', 'en')).toBe('lemon')
})
