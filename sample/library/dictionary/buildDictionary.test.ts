import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import type { ShortRecord } from '@/dictionary/offline/LearnersEntry'
import type { IndexEntry } from '@/dictionary/offline/wordIndex'
import { splitSelection } from '@/dictionary/offline/splitSelection'
import { openLearnersDictionary } from '../../server/dictionary/learnersDictionary'
import { openDictionary } from '../../server/dictionary/openDictionary'
import { openPublications } from '../../server/files/Publications'
import { toPlainText } from '../publishing/markedText'
import { parseBlocks } from '../publishing/parseBlocks'
import { publishLibrary } from '../publishing/publishLibrary'
import { buildDictionary } from './buildDictionary'
import { readForms, readFullEntries, readWords } from './readDictionary'

/** Names of characters in the text, which are not in the dictionary. */
const characterNames = ['Ferrow', 'Pask']
const publicationsFolder = join(import.meta.dirname, '../../../.sample/publications')

beforeAll(() => publishLibrary(publicationsFolder).then(() => undefined))

test('each term in the dictionary index points to its own record, or to that of its base form', () => {
  const { files } = buildDictionary()
  const forms = readForms()
  const definitions = files.find(({ name }) => name === 'definition.txt')?.bytes as Buffer
  const indexes = files.filter(({ name }) => name.startsWith('index__'))
  const found = indexes.flatMap(({ bytes }) =>
    (JSON.parse(String(bytes)) as IndexEntry[]).map(([term, start, end]) => {
      const { id } = JSON.parse(definitions.toString('utf8', start, end)) as ShortRecord
      const words = [id, ...(forms.get(id) ?? [])].map((word) => word.toUpperCase())
      return { term, expectedTerms: [...words, ...words.map((word) => word.replaceAll("'", ''))] }
    }),
  )
  expect(found.length).toBeGreaterThan(700)
  expect(found.filter(({ term, expectedTerms }) => !expectedTerms.includes(term))).toEqual([])
})

test('every word of five sample paragraphs is in the dictionary of the device and in that of the server', async () => {
  const dictionary = openDictionary()
  const learners = openLearnersDictionary(openPublications(publicationsFolder), dictionary)
  const text = readFileSync(join(import.meta.dirname, '../the-tall-chair/text.md'), 'utf8')
  const words = parseBlocks(text)
    .slice(4, 9)
    .flatMap((block) => toPlainText(block.text).split(/[\s]+/))
    .map((word) => splitSelection(word).word)
    .filter((word) => word && !characterNames.includes(word))
  expect(words.length).toBeGreaterThan(100)
  const missing = new Set<string>()
  for (const word of words) {
    if (!dictionary.findWordRecords(word).length || !(await learners.findShortDefinition(word)).count)
      missing.add(word)
  }
  expect([...missing]).toEqual([])
})

test('every cross-reference of a complete entry leads to another entry', () => {
  const dictionary = openDictionary()
  const references = [...JSON.stringify(readFullEntries()).matchAll(/cross-ref-link\\">([^<]+)</g)].map(
    ([, word = '']) => word,
  )
  expect(references.filter((word) => dictionary.findWordRecords(word)[0]?.word !== word)).toEqual([])
})

test('every word has an example and translations', () => {
  expect(readWords().filter(({ example, translations }) => !example || !translations.ru)).toEqual([])
})
