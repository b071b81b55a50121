/*
 * Looks up words and translations directly in the dictionary, without a server.
 */
import { expect, test } from 'vitest'
import { openDictionary } from '../dictionary/openDictionary'

const dictionary = openDictionary()

// Where nothing matches, the list is empty and `?.word` gives `undefined`.
test.each([
  ['Herring', 'herring'],
  ['“sat”', 'sit'],
  ['menders', 'mender'],
  ['captain’s', 'captain'],
  ['opening', 'open'],
  ['zzz', undefined],
  ['', undefined],
])('%s is found as %s', (text, word) => {
  expect(dictionary.findWords(text)[0]?.word).toBe(word)
})

test('a word is translated from and into every language', () => {
  // An inflected form works too: "loaves" leads to the entry whose German word is "Laib".
  expect(dictionary.translate('loaves', 'en', 'de')).toBe('Laib')
  expect(dictionary.translate('Zitrone', 'de', 'es')).toBe('limón')
  expect(dictionary.translate('Zitrone', 'de', 'en')).toBe('lemon')
})

test('a look-up takes no more than a sentence', () => {
  // The text has 100,008 characters, yet only its first word matters.
  expect(dictionary.translate(`Zitrone${'.'.repeat(100_000)}a`, 'de', 'en')).toBe('lemon')
})
