import { expect, test } from 'vitest'
import { EnglishTextUtils } from '@/core/text/EnglishTextUtils'
import { SearchTextUtils } from '@/core/text/SearchTextUtils'
import { arabicStopWords } from '@/core/text/arabicStopWords'
import { persianStopWords } from '@/core/text/persianStopWords'

test('English text is split into words, with their quotation marks and hyphens', () => {
  const text = 'Hello, World - well-known «quote» don’t -- ...'
  expect(EnglishTextUtils.splitByWords(text)).toEqual([
    'Hello',
    'World',
    'well-known',
    '«quote»',
    'don’t',
    '-',
  ])
  expect(SearchTextUtils.tokenizing('Hello, World', 'en')).toEqual(['hello', 'world'])
})

test.each([
  ['Crème Brûlée', 'en', 'Creme Brulee'],
  ['Cre\u0300me', 'pt', 'Creme'],
  ['l’été œß ×÷', 'en', 'lete œß Oo'],
  ['مُحَمَّد  بن   علي ', 'ar', 'محمد بن   علي'],
  ['Brûlée', 'de', 'Brûlée'],
])('replaceDiacritic("%s", "%s") returns "%s"', (text, language, plain) => {
  expect(SearchTextUtils.replaceDiacritic(text, language)).toBe(plain)
})

// Each text is a word and its stem.
test.each([
  ['en', ['Go Go', 'Walking walk', ' ']],
  [
    'ar',
    [
      'والكتاب كتب',
      'كتاب كتب',
      'كاتب كتب',
      'مكتبة كتب',
      'المكتبات كتب',
      'يكتبون كتب',
      'مدرسة درس',
      'معلمون علم',
      'استعمال استعمال',
    ],
  ],
  ['fa', ['کتابها کتاب', 'کتابهای کتاب', 'بزرگترین بزرگ', 'خانه خان', 'درختان درخ', 'کتاب کتاب']],
])('words in the language "%s" are reduced to their stems', (language, pairs) => {
  const words = pairs.map((pair) => pair.split(' '))
  expect(words.map(([word = '']) => SearchTextUtils.stemming(word, language))).toEqual(
    words.map(([, stem]) => stem),
  )
})

test.each([
  ['robert', '6163'],
  ['bb', '1000'],
  ['محمد', '5300'],
  ['aeiou', ''],
])('the phonetic code of "%s" is %j', (word, code) => {
  expect(SearchTextUtils.getPhoneme(word, 'ar')).toBe(code)
})

test('the lists of stop words have the expected number of words', () => {
  expect(
    [EnglishTextUtils.getStopWordsList(), arabicStopWords, persianStopWords].map(({ size }) => size),
  ).toEqual([33, 105, 334])
})

test('filterByStopWords removes frequent words, also if they are written with diacritics', () => {
  expect(SearchTextUtils.filterByStopWords(['The', 'cat', 'is', 'in'], 'en')).toEqual(['cat'])
  expect(SearchTextUtils.filterByStopWords(['هُوَ', 'كتاب'], 'ar')).toEqual(['كتاب'])
})

test('generateWords returns the possible Arabic spellings of words in Latin letters', () => {
  const spellings = SearchTextUtils.generateWords(['noor', 'conversion', 'x', 'b'])
  expect([...spellings]).toEqual([['noor', ['نور', 'نوور', 'نر']]])
})

test.each([
  ['en', 'First one. Second one? third', ['First one. ', 'Second one? third']],
  [
    'en',
    'He said: “Stop. Go home.” Then   he left. <b>We</b> stayed.',
    ['He said: “Stop. Go home.” Then he left. ', '<b>We</b> stayed.'],
  ],
  ['fr', 'Tu viens ? Non. Je reste.', ['Tu viens ? ', 'Non. ', 'Je reste.']],
  ['en', '... No. <i title="Mr. X">He</i> left.', ['... No. ', '<i title="Mr. X">He</i> left.']],
  ['en', '...', ['...']],
  ['fr', 'Quoi ? Non.', ['Quoi ? ', 'Non.']],
  ['ar', '... كتب، ثم قرأ، 5', ['كتب، ', 'ثم قرأ، 5']],
  ['ru', 'Да. Нет.', []],
  ['en', '  ', []],
])('parseSentences splits text in the language "%s": %s', (language, text, sentences) => {
  expect(SearchTextUtils.parseSentences(text, language)).toEqual(sentences)
})

test('an Arabic clause of more than 100 words is split at the separate word "and"', () => {
  const words = (count: number) => Array.from({ length: count }, () => 'كتاب').join(' ')
  const text = `${words(60)} و ${words(60)}، ${words(2)}`
  expect(SearchTextUtils.parseSentences(text, 'ar')).toEqual([`${words(60)} و `, words(60), words(2)])
})
