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

/**
 * Dictionary entries in the format of a dictionary for learners of English. `Dictionary` contains the same words, with
 * translations.
 */
export interface LearnersDictionary {
  getInfo(): Promise<Record<string, DictionaryInfo>>
  /** Searches the short dictionary with the code that the application uses on a device. */
  findShortDefinition(text: string): Promise<DefinitionsResult>
  /** Searches the full dictionary, which only the server has. `origin` is used for the URLs of images. */
  findFullDefinition(word: string, origin: string): Promise<DefinitionsResult>
}

async function readFileMap(publications: Publications, id: string): Promise<FileMap> {
  const content = await publications.read(id, fileMapName)
  if (!content) throw new Error(`The publication "${id}" was not found.`)
  return JSON.parse(content.toString()) as FileMap
}

function createDictionaryEngine(publications: Publications, fileMap: FileMap): OfflineDictionaryEngine {
  async function readDictionaryFile(id: string, name: string): Promise<Buffer> {
    const bytes = await publications.read(id, fileMap.map[name])
    if (!bytes) throw new Error(`The dictionary ${id} has no file ${name}.`)
    return bytes
  }
  const engine = new OfflineDictionaryEngine()
  engine.setDataProvider(
    new DictionaryFiles(
      async (id, name) => (await readDictionaryFile(id, name)).toString(),
      async (id, name, { start, end }) => (await readDictionaryFile(id, name)).toString('utf8', start, end),
    ),
  )
  return engine
}

const renderCrossReference = (word: string): string =>
  `<span class="cross-ref-link">${escapeText(word)}</span>`

/** Opens the short and the full dictionary. The short one is a publication, which devices can download. */
export function openLearnersDictionary(
  publications: Publications,
  dictionary: Dictionary,
): LearnersDictionary {
  const fullEntries = readFullEntries()
  const shortDictionary = readFileMap(publications, SHORT_DICTIONARY).then(async (fileMap) => {
    const info: DictionaryInfo = {
      id: SHORT_DICTIONARY,
      dictType: SHORT,
      name: "Learner's dictionary",
      bookSize: fileMap.bookSize,
      originalId: null,
    }
    const engine = createDictionaryEngine(publications, fileMap)
    // Loads the list of words. Without it, the engine finds no definitions.
    await engine.getDictionaryIndexes([info.id], {
      [info.id]: { getAssetsFile: (type) => fileMap.assets[type] },
    })
    return { engine, info }
  })

  /** Creates an entry from a record of the word list, for words that have no entry in "entries.json". */
  function createFullEntry(record: WordRecord, index: number): StoredEntry {
    const { word, partOfSpeech, pronunciation, meaning, example, synonyms } = record
    // A synonym becomes a link, so it must have an entry of its own.
    const knownSynonyms = synonyms.filter(
      (synonym) => dictionary.findWordRecords(synonym)[0]?.word === synonym,
    )
    const sense = {
      definition: escapeText(meaning),
      synonymsCrossRef: knownSynonyms.map(renderCrossReference).join(' '),
      verbalIllustration: [{ example: escapeText(example) }],
    }
    const definitionBlock = { termDefinition: [sense] }
    return {
      id: word,
      learnersTermInfo: { name: word, PoS: partOfSpeech, pronunciation: [pronunciation], definitionBlock },
      // The client sorts the entries by this number. This keeps their order in the word list.
      frequencyNumber: (index + 1) * 10,
    }
  }

  /** Replaces the name of an entry's image, such as "the-tall-chair/octopus", with the image's URL. */
  async function addImageUrl(entry: StoredEntry, origin: string): Promise<StoredEntry> {
    const info = entry.learnersTermInfo
    const [bookId = '', image = ''] = info?.artRef?.split('/') ?? []
    if (!info || !image) return entry
    const { map } = await readFileMap(publications, bookId)
    const artRef = `${origin}/server/files/${bookId}/${map[`${image}.webp`]}`
    return { ...entry, learnersTermInfo: { ...info, artRef } }
  }

  return {
    async getInfo() {
      const { info } = await shortDictionary
      const full: DictionaryInfo = { ...info, id: FULL_DICTIONARY, dictType: FULL, originalId: info.id }
      return { short: info, full }
    },
    async findShortDefinition(text) {
      const { engine, info } = await shortDictionary
      const request = { dictionaryTermName: text }
      return (await engine.getDictionaryDefinition(request, [info.id], { [info.id]: info }))
        .dictionaryDefinition
    },
    async findFullDefinition(word, origin) {
      const records = dictionary.findWordRecords(word)
      const writtenEntries = fullEntries.filter(({ id }) => id === records[0]?.word)
      const storedEntries = writtenEntries.length ? writtenEntries : records.map(createFullEntry)
      const entries = await Promise.all(storedEntries.map((entry) => addImageUrl(entry, origin)))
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
