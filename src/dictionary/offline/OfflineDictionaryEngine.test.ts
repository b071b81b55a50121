/*
 * Runs `OfflineDictionaryEngine` against two small dictionaries that are kept as strings in
 * memory. Before each test, the hook rebuilds `files` and connects a new engine to it through
 * `DictionaryFiles`, so indexes loaded by one test do not reach the next. A test then calls
 * `loadIndexes`, without which a lookup is rejected, and searches for terms. Both the file lists
 * and the reads go to the current value of `files`, so a test can replace content between two
 * calls to imitate damaged or updated files.
 */
import { beforeEach, expect, test } from 'vitest'
import { DictionaryFiles } from '@/dictionary/offline/DictionaryFiles'
import type { ShortRecord } from '@/dictionary/offline/LearnersEntry'
import { OfflineDictionaryEngine } from '@/dictionary/offline/OfflineDictionaryEngine'
import type { IndexEntry } from '@/dictionary/offline/wordIndex'

const info = { name: 'Short words', dictType: 'Short' as const }
const dictionaryInfos = { first: info, second: info }
const encoder = new TextEncoder()

let engine: OfflineDictionaryEngine
/** The content of the files, by dictionary id and file name. */
let files: Record<string, Record<string, string>>

const createRecord = (id: string, partOfSpeech = 'noun'): ShortRecord => ({
  id,
  l: { n: id, s: partOfSpeech, p: 'ˈlæntən' },
  d: `what ${id} means`,
})

/** Returns the files of a dictionary. `stems` has one stem for each item of `plain`. */
function createFiles(plain: [term: string, record: ShortRecord][], stems: string[]): Record<string, string> {
  // Offsets count UTF-8 bytes, not characters, because the phonetic letters take two bytes each.
  // The record of "lantern" has 86 characters but 89 bytes, so its range is 0 to 89 and the next
  // record starts at 89.
  let end = 0
  const index = plain.map(([term, content]): IndexEntry => {
    const start = end
    end += encoder.encode(JSON.stringify(content)).length
    return [term, start, end]
  })
  // Both indexes point to the same byte ranges and differ in the term alone. The records are
  // joined without a separator, which would shift each range after the first.
  return {
    'index__L.json': JSON.stringify(index),
    'index_stem_L.json': JSON.stringify(index.map(([, ...range], position) => [stems[position], ...range])),
    'definition.txt': plain.map(([, content]) => JSON.stringify(content)).join(''),
  }
}

const loadIndexes = (...ids: string[]) => {
  const view = (id: string) => ({ getAssetsFile: () => Object.keys(files[id] ?? {}) })
  return engine.getDictionaryIndexes(ids, Object.fromEntries(ids.map((id) => [id, view(id)])))
}

/** Looks up a term. Returns the index, id and part of speech of each entry. */
async function findEntries(term: string, ...ids: string[]) {
  const { dictionaryDefinition } = await engine.getDictionaryDefinition(
    { dictionaryTermName: term },
    ids,
    dictionaryInfos,
  )
  return dictionaryDefinition.definitions.flatMap(({ definition }) =>
    definition.map(({ id, index, learnersTermInfo }) => `${index} ${id} ${learnersTermInfo?.PoS}`),
  )
}

beforeEach(() => {
  const lantern = createRecord('lantern')
  const light = ['noun', 'adjective', 'verb'].map((kind): [string, ShortRecord] => [
    'LIGHT',
    createRecord('light', kind),
  ])
  // The terms must be in ascending order, since the engine finds them with a binary search. "LIT"
  // has the id "light", which shows that the searched term and the id of the entry can differ.
  const plain: [string, ShortRecord][] = [
    ['LANTERN', lantern],
    ...light,
    ['LIT', createRecord('light', 'verb')],
  ]
  files = {
    first: createFiles(plain, ['LANTERN', 'LIGHT', 'LIGHT', 'LIGHT', 'LIT']),
    second: createFiles([['LÁNTERNA', createRecord('lánterna')]], ['LÁNTERNA']),
  }
  const read = (id: string, name: string): string => {
    const content = files[id]?.[name]
    // An entry that exists with the value undefined also ends here. Such a file is still listed by
    // `loadIndexes`, but reading it fails.
    if (content === undefined) throw new Error(`no ${name}`)
    return content
  }
  engine = new OfflineDictionaryEngine()
  engine.setDataProvider(
    new DictionaryFiles(
      async (id, name) => read(id, name),
      async (id, name, { start, end }) =>
        new TextDecoder().decode(encoder.encode(read(id, name)).slice(start, end)),
    ),
  )
})

// "lanterns" is found through its stem. "light" is stored as noun, adjective, verb but expected in
// reverse, and `index` follows the returned order. "ladder" has an index for its letter but no
// match, while "xylophone" has no index for its letter at all.
test.each([
  [' lantern ', ['0 lantern noun']],
  ['lanterns', ['0 lantern noun']],
  ['light', ['0 light verb', '1 light adjective', '2 light noun']],
  ['lit', ['0 light verb']],
  ['Lánterna', ['0 lánterna noun']],
  ['ladder', []],
  ['xylophone', []],
])('searching the dictionary for "%s" returns the entries %j', async (term, found) => {
  await loadIndexes('first', 'second')
  expect(await findEntries(term, 'first', 'second')).toEqual(found)
})

test('the field `term` is the entry in the first dictionary, or "" if only the second one has the word', async () => {
  await loadIndexes('first', 'second')
  const search = (term: string) =>
    engine.getDictionaryDefinition({ dictionaryTermName: term }, ['first', 'second'], dictionaryInfos)
  expect((await search('lánterna')).dictionaryDefinition).toMatchObject({
    count: 1,
    term: '',
    searchTerm: 'LÁNTERNA',
  })
  expect((await search('lit')).dictionaryDefinition.term).toBe('light')
})

test('searchDictionaryTerms returns the terms that begin with the given text, or matching stems if there are none', async () => {
  await loadIndexes('first')
  const search = (criteria: string, count?: number) =>
    engine.searchDictionaryTerms(criteria, count, ['first']).termNames
  expect(search('L')).toEqual(['LANTERN', 'LIGHT', 'LIT'])
  // The three "LIGHT" entries are reduced to one before the limit applies. Otherwise, a limit of 4
  // would give just two different terms.
  expect(search('L', 2)).toEqual(['LANTERN', 'LIGHT'])
  expect(search('LIGHTS')).toEqual(['LIGHT'])
  expect(search('Z')).toEqual([])
})

test('a dictionary with damaged records does not affect the others', async () => {
  await loadIndexes('first', 'second')
  // The indexes are already in memory, so emptying this file must not matter. The 500 letters
  // cover the range of "lantern" but are not JSON, so the first dictionary returns an error.
  files.second = { ...files.second, 'index__L.json': '' }
  files.first = { ...files.first, 'definition.txt': 'x'.repeat(500) }
  const result = await engine.getDictionaryDefinition(
    { dictionaryTermName: 'lantern' },
    ['first', 'second'],
    dictionaryInfos,
  )
  expect(result.invalidResponses.map(({ dictId }) => dictId)).toEqual(['first'])
  // The first dictionary has no match for this term, so its damaged records are not read.
  expect(await findEntries('lánterna', 'first', 'second')).toEqual(['0 lánterna noun'])
})

test('an index is loaded again after a file could not be read, and after `unloadIndex`', async () => {
  const allFiles = files.first ?? {}
  // The key stays in the object, so the file is still listed although it cannot be read.
  files.first = { ...allFiles, 'index_stem_L.json': undefined as unknown as string }
  expect((await loadIndexes('first')).invalidResponses).toHaveLength(1)
  await expect(findEntries('lantern', 'first')).rejects.toThrow()
  files.first = allFiles
  expect((await loadIndexes('first')).invalidResponses).toEqual([])
  expect(await findEntries('lantern', 'first')).toHaveLength(1)

  files.first = createFiles([['LAMP', createRecord('lamp')]], ['LAMP'])
  // Without this call, the engine would go on using the old index, which has no "LAMP".
  engine.unloadIndex('first')
  await loadIndexes('first')
  expect(await findEntries('lamps', 'first')).toEqual(['0 lamp noun'])
})
