/*
 * Checks the steps around a lookup without a store or a server: splitting the selected text,
 * ranking the entries that were found, and cleaning their texts before they are displayed.
 */
import { expect, test } from 'vitest'
import { findMostSimilarEntry, sortDefinitions } from '@/dictionary/offline/rankDefinitions'
import { DictionaryDefinitions } from '@/dictionary/offline/DictionaryDefinitions'
import { splitSelection } from '@/dictionary/offline/splitSelection'

// In "a - b" only the dash goes, so both spaces around it stay in the phrase. A selection of five
// words gives two empty strings.
test.each([
  ['“Hello,” she then', 'Hello', 'Hello she then'],
  ['a - b', 'a', 'a  b'],
  ['don’t', 'dont', 'dont'],
  ['one two three four five', '', ''],
])('splitSelection("%s") returns the word "%s" and the phrase "%s"', (text, word, phrase) => {
  expect(splitSelection(text)).toEqual({ word, phrase })
})

// In the second row, the word's only entry has 150 and comes back as 0, which puts it before 20.
// With 100, or without entries of other words, the number stays as it is.
test.each([
  [[150, 40], [20], [20, 40, 150]],
  [[150], [20], [0, 20]],
  [[150], [], [150]],
  [[100], [20], [20, 100]],
])(
  'entries are sorted by frequency, but those of the word itself come first if all are rare (word: %j, others: %j, sorted: %j)',
  (own, others, expected) => {
    const entries = [...own.map((number) => ['a', number]), ...others.map((number) => ['b', number])]
    const definition = entries.map(([id, frequencyNumber]) => ({
      id: String(id),
      frequencyNumber: Number(frequencyNumber),
    }))
    const [ordered] = sortDefinitions([{ definition }], 'a')
    expect(ordered?.definition.map(({ frequencyNumber }) => frequencyNumber)).toEqual(expected)
  },
)

test('findMostSimilarEntry returns the first entry with the most similar id, and distinguishes capital letters', () => {
  const find = (...ids: string[]) =>
    findMostSimilarEntry(
      'lamp',
      ids.map((id) => ({ id })),
    )?.id
  // "damp" and "camp" both differ from "lamp" in one letter, so the order decides. "LAMP" comes
  // first in the next case, but still loses to "lap".
  expect(find('damp', 'camp')).toBe('damp')
  expect(find('LAMP', 'lap')).toBe('lap')
  expect(find()).toBeUndefined()
})

test('scripts are removed from the texts of a dictionary entry, but cross-references stay', () => {
  const result = new DictionaryDefinitions('Full')
  const markup =
    '<span class="cross-ref-link">lamp</span><a href="javascript:x()">x</a><img src="x" onerror="x()">'
  const learnersTermInfo = {
    artRef: 'javascript:x()',
    definitionBlock: { termDefinition: [{ definition: markup }] },
  }
  result.addDefs({
    dictionaryDefinition: { definitions: [{ definition: [{ id: 'R&D', learnersTermInfo }] }] },
  })
  const [entry] = result.definitions
  // The id stays "R&D", without being escaped as markup would be.
  expect(entry).toMatchObject({ id: 'R&D', componentName: 'LearnersDefinition' })
  expect(entry?.learnersTermInfo?.artRef).toBeUndefined()
  expect(entry?.learnersTermInfo?.definitionBlock?.termDefinition?.[0]?.definition).toBe(
    '<span class="cross-ref-link">lamp</span><a>x</a><img src="x">',
  )
})
