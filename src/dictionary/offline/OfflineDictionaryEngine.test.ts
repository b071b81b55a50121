import { beforeEach, expect, test } from 'vitest'
import { DictionaryFiles } from '@/dictionary/offline/DictionaryFiles'
import type { ShortRecord } from '@/dictionary/offline/LearnersEntry'
import { OfflineDictionaryEngine } from '@/dictionary/offline/OfflineDictionaryEngine'
import type { IndexEntry } from '@/dictionary/offline/wordIndex'

const info = { name: 'Short words', dictType: 'Short' as const }
const words = { first: info, second: info }
const encoder = new TextEncoder()

let engine: OfflineDictionaryEngine
/** By dictionary. */
let files: Record<string, Record<string, string>>

const record = (id: string, partOfSpeech = 'noun'): ShortRecord => ({
  id,
  l: { n: id, s: partOfSpeech, p: 'ˈlæntən' },
  d: `what ${id} means`,
})

/** Each record stands under a term of its own. */
function createFiles(plain: [term: string, record: ShortRecord][], stems: string[]): Record<string, string> {
  let end = 0
  const index = plain.map(([term, content]): IndexEntry => {
    const start = end
    end += encoder.encode(JSON.stringify(content)).length
    return [term, start, end]
  })
  return {
    'index__L.json': JSON.stringify(index),
    'index_stem_L.json': JSON.stringify(index.map(([, ...range], place) => [stems[place], ...range])),
    'definition.txt': plain.map(([, content]) => JSON.stringify(content)).join(''),
  }
}

const load = (...ids: string[]) => {
  const view = (id: string) => ({ getAssetsFile: () => Object.keys(files[id] ?? {}) })
  return engine.getDictionaryIndexes(ids, Object.fromEntries(ids.map((id) => [id, view(id)])))
}

async function find(term: string, ...ids: string[]) {
  const { dictionaryDefinition } = await engine.getDictionaryDefinition(
    { dictionaryTermName: term },
    ids,
    words,
  )
  return dictionaryDefinition.definitions.flatMap(({ definition }) =>
    definition.map(({ id, index, learnersTermInfo }) => `${index} ${id} ${learnersTermInfo?.PoS}`),
  )
}

beforeEach(() => {
  const lantern = record('lantern')
  const light = ['noun', 'adjective', 'verb'].map((kind): [string, ShortRecord] => [
    'LIGHT',
    record('light', kind),
  ])
  const plain: [string, ShortRecord][] = [['LANTERN', lantern], ...light, ['LIT', record('light', 'verb')]]
  files = {
    first: createFiles(plain, ['LANTERN', 'LIGHT', 'LIGHT', 'LIGHT', 'LIT']),
    second: createFiles([['LÁNTERNA', record('lánterna')]], ['LÁNTERNA']),
  }
  const read = (id: string, name: string): string => {
    const content = files[id]?.[name]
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

test.each([
  [' lantern ', ['0 lantern noun']],
  ['lanterns', ['0 lantern noun']],
  ['light', ['0 light verb', '1 light adjective', '2 light noun']],
  ['lit', ['0 light verb']],
  ['Lánterna', ['0 lánterna noun']],
  ['ladder', []],
  ['xylophone', []],
])('"%s" finds %j', async (term, found) => {
  await load('first', 'second')
  expect(await find(term, 'first', 'second')).toEqual(found)
})

test('the term is that of the first dictionary, even when only the second knows the word', async () => {
  await load('first', 'second')
  const ask = (term: string) =>
    engine.getDictionaryDefinition({ dictionaryTermName: term }, ['first', 'second'], words)
  expect((await ask('lánterna')).dictionaryDefinition).toMatchObject({
    count: 1,
    term: '',
    searchTerm: 'LÁNTERNA',
  })
  expect((await ask('lit')).dictionaryDefinition.term).toBe('light')
})

test('a search by the beginning gives each term once, and that of the stem where there is none', async () => {
  await load('first')
  const search = (criteria: string, count?: number) =>
    engine.searchDictionaryTerms(criteria, count, ['first']).termNames
  expect(search('L')).toEqual(['LANTERN', 'LIGHT', 'LIT'])
  expect(search('L', 2)).toEqual(['LANTERN', 'LIGHT'])
  expect(search('LIGHTS')).toEqual(['LIGHT'])
  expect(search('Z')).toEqual([])
})

test('a damaged record silences its own dictionary only', async () => {
  await load('first', 'second')
  files.second = { ...files.second, 'index__L.json': '' }
  files.first = { ...files.first, 'definition.txt': 'x'.repeat(500) }
  const answer = await engine.getDictionaryDefinition(
    { dictionaryTermName: 'lantern' },
    ['first', 'second'],
    words,
  )
  expect(answer.invalidResponses.map(({ dictId }) => dictId)).toEqual(['first'])
  expect(await find('lánterna', 'first', 'second')).toEqual(['0 lánterna noun'])
})

test('a dictionary of which one index cannot be read is loaded the next time, an updated one anew', async () => {
  const whole = files.first ?? {}
  files.first = { ...whole, 'index_stem_L.json': undefined as unknown as string }
  expect((await load('first')).invalidResponses).toHaveLength(1)
  await expect(find('lantern', 'first')).rejects.toThrow()
  files.first = whole
  expect((await load('first')).invalidResponses).toEqual([])
  expect(await find('lantern', 'first')).toHaveLength(1)

  files.first = createFiles([['LAMP', record('lamp')]], ['LAMP'])
  engine.unloadIndex('first')
  await load('first')
  expect(await find('lamps', 'first')).toEqual(['0 lamp noun'])
})
