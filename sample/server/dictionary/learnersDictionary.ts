import { DictionaryTypeEnum } from '@/core/constants/materials/DictionaryTypeEnum'
import { DefinitionReshaper } from '@/dictionary/offline/DefinitionReshaper'
import { DictionaryFiles } from '@/dictionary/offline/DictionaryFiles'
import type { DictionaryInfo } from '@/dictionary/offline/DictionaryView'
import type { DefinitionsResult, StoredEntry } from '@/dictionary/offline/LearnersEntry'
import { OfflineDictionaryEngine } from '@/dictionary/offline/OfflineDictionaryEngine'
import { SHORT_DICTIONARY } from '../../library/dictionary/buildDictionary'
import { readFullEntries, type WordRecord } from '../../library/dictionary/readDictionary'
import { escapeText } from '../../library/publishing/markedText'
import { fileMapName, type FileMap } from '../../library/publishing/writePublication'
import type { Publications } from '../files/Publications'
import type { Dictionary } from './openDictionary'

const FULL_DICTIONARY = 'learners-full'
const { SHORT, FULL } = DictionaryTypeEnum

export interface LearnersDictionary {
  getInfo(): Promise<Record<string, DictionaryInfo>>
  /** As the application itself finds it on a device. */
  findShort(text: string): Promise<DefinitionsResult>
  findFull(word: string, origin: string): Promise<DefinitionsResult>
}

async function readMap(publications: Publications, id: string): Promise<FileMap> {
  const content = await publications.read(id, fileMapName)
  if (!content) throw new Error(`There is no publication ${id}.`)
  return JSON.parse(content.toString()) as FileMap
}

function openEngine(publications: Publications, map: FileMap): OfflineDictionaryEngine {
  async function read(id: string, name: string): Promise<Buffer> {
    const bytes = await publications.read(id, map.map[name] ?? '')
    if (!bytes) throw new Error(`The dictionary ${id} has no file ${name}.`)
    return bytes
  }
  const engine = new OfflineDictionaryEngine()
  engine.setDataProvider(
    new DictionaryFiles(
      async (id, name) => (await read(id, name)).toString(),
      async (id, name, { start, end }) => (await read(id, name)).toString('utf8', start, end),
    ),
  )
  return engine
}

const toReference = (word: string): string => `<span class="cross-ref-link">${escapeText(word)}</span>`

export function openLearnersDictionary(
  publications: Publications,
  dictionary: Dictionary,
): LearnersDictionary {
  const written = readFullEntries()
  const ready = readMap(publications, SHORT_DICTIONARY).then(async (map) => {
    const info: DictionaryInfo = {
      id: SHORT_DICTIONARY,
      dictType: SHORT,
      name: "Learner's dictionary",
      bookSize: map.bookSize,
      originalId: null,
    }
    const engine = openEngine(publications, map)
    await engine.getDictionaryIndexes([info.id], { [info.id]: { getAssetsFile: (type) => map.assets[type] } })
    return { engine, info }
  })

  /** Those that are not written out have their senses, examples and the synonyms that have entries of their own. */
  function toFullEntry(record: WordRecord, index: number): StoredEntry {
    const { word, partOfSpeech, pronunciation, meaning, example, synonyms } = record
    const known = synonyms.filter((synonym) => dictionary.findWords(synonym)[0]?.word === synonym)
    const sense = {
      definition: escapeText(meaning),
      synonymsCrossRef: known.map(toReference).join(' '),
      verbalIllustration: [{ example: escapeText(example) }],
    }
    const definitionBlock = { termDefinition: [sense] }
    return {
      id: word,
      learnersTermInfo: { name: word, PoS: partOfSpeech, pronunciation: [pronunciation], definitionBlock },
      frequencyNumber: (index + 1) * 10,
    }
  }

  async function addPicture(entry: StoredEntry, origin: string): Promise<StoredEntry> {
    const info = entry.learnersTermInfo
    const [work = '', picture = ''] = info?.artRef?.split('/') ?? []
    if (!info || !picture) return entry
    const { map } = await readMap(publications, work)
    const artRef = `${origin}/server/files/${work}/${map[`${picture}.webp`]}`
    return { ...entry, learnersTermInfo: { ...info, artRef } }
  }

  return {
    async getInfo() {
      const { info } = await ready
      const full: DictionaryInfo = { ...info, id: FULL_DICTIONARY, dictType: FULL, originalId: info.id }
      return { short: info, full }
    },
    async findShort(text) {
      const { engine, info } = await ready
      const request = { dictionaryTermName: text }
      return (await engine.getDictionaryDefinition(request, [info.id], { [info.id]: info }))
        .dictionaryDefinition
    },
    async findFull(word, origin) {
      const records = dictionary.findWords(word)
      const own = written.filter(({ id }) => id === records[0]?.word)
      const entries = await Promise.all(
        (own.length ? own : records.map(toFullEntry)).map((entry) => addPicture(entry, origin)),
      )
      const definition = entries.map((entry, index) => ({
        ...DefinitionReshaper.reGroupProp(entry),
        dictionaryId: FULL_DICTIONARY,
        dictType: FULL,
        index,
      }))
      const definitions = definition.length ? [{ definition, dictName: "Learner's dictionary" }] : []
      return { count: definitions.length, searchTerm: word, term: definition[0]?.id ?? '', definitions }
    },
  }
}
