/*
 * Builds a small and a large dictionary in memory and compares how the offline engine handles
 * them. The engine reads through a data provider that counts the bytes taken from the definitions,
 * while index files are not counted. The indexes of the large dictionary are loaded first, under
 * observation; the searches and the single look-up follow.
 */
import { createDictionaryFiles } from '../../sample/library/dictionary/createDictionaryFiles'
import { createRandom } from '../../sample/library/createRandom'
import { countLongTasks } from '../support/countLongTasks'
import { getFastestTimes } from '../support/getFastestTime'
import { DictionaryFiles } from '@/dictionary/offline/DictionaryFiles'
import type { ShortRecord } from '@/dictionary/offline/LearnersEntry'
import {
  DEFINITIONS_FILE,
  getIndexLetter,
  OfflineDictionaryEngine,
} from '@/dictionary/offline/OfflineDictionaryEngine'
import { findWordsIndexExactMatch, PLAIN_FAMILY } from '@/dictionary/offline/wordIndex'

const LARGE_SIZE = 100_000
const SMALL_SIZE = 1_000
const SEARCHES = 1_000
const SYLLABLES = 'ba ce di fo gu ha ki lo mu ne pa ri so ta ve wi ya zo sta tri che'.split(' ')

const dictionary = { name: 'Generated', dictType: 'Short' as const }
const encoder = new TextEncoder()

/** Creates records with random words. As in a real dictionary, their phonetic letters need more than one byte. */
function createRecords(count: number): ShortRecord[] {
  // The count is the seed, so a dictionary of the same size gets the same words if `createRandom`
  // depends on its seed alone.
  const random = createRandom(count)
  const words = new Set<string>()
  // The set drops duplicates, so the loop runs until enough different words exist. Two to five of
  // the 21 syllables allow about four million combinations, far more than 100,000.
  while (words.size < count) {
    const length = 2 + Math.floor(random() * 4)
    words.add(Array.from({ length }, () => SYLLABLES[Math.floor(random() * SYLLABLES.length)]).join(''))
  }
  return [...words].map((id) => ({
    id,
    l: { n: id, s: 'noun', p: `ˈ${id}ə` },
    d: `what ${id} means in the words of a learner`,
  }))
}

/** Creates a dictionary with random entries, which counts the bytes that are read from it. */
async function createTestDictionary(count: number) {
  const records = createRecords(count)
  const files = new Map(createDictionaryFiles(records))
  // Ranges are cut from the encoded bytes rather than from the string, because letters such as "ə"
  // take two bytes in UTF-8 and would shift the positions.
  const definitions = encoder.encode(files.get(DEFINITIONS_FILE))
  const counter = { bytesRead: 0 }
  const engine = new OfflineDictionaryEngine()
  engine.setDataProvider(
    new DictionaryFiles(
      async (_id, name) => {
        // Reading the whole file is counted at its full size, so an engine that did this for one
        // word would show up in `extraBytes`.
        if (name === DEFINITIONS_FILE) counter.bytesRead += definitions.length
        return files.get(name) ?? ''
      },
      async (_id, _name, { start, end }) => {
        counter.bytesRead += end - start
        return new TextDecoder().decode(definitions.subarray(start, end))
      },
    ),
  )
  const id = `generated-${count}`
  const fileMap = { getAssetsFile: () => [...files.keys()] }
  const loadIndexes = () => engine.getDictionaryIndexes([id], { [id]: fileMap })
  return { id, engine, records, counter, loadIndexes }
}

type TestDictionary = Awaited<ReturnType<typeof createTestDictionary>>

/** Returns a function that searches for 1,000 words of the dictionary. */
async function createSearchTask({ id, records, loadIndexes }: TestDictionary): Promise<() => void> {
  const { wordIndex } = await loadIndexes()
  const entriesByLetter = wordIndex[id]?.[PLAIN_FAMILY] ?? {}
  const terms = Array.from(
    { length: SEARCHES },
    (_, index) => records[(index * 97) % records.length]?.id.toUpperCase() ?? '',
  )
  // The indexes and terms are prepared outside this function, so the timing covers just the
  // searches.
  return () => {
    for (const term of terms) {
      const found = findWordsIndexExactMatch(term, entriesByLetter[getIndexLetter(term)] ?? [])
      // A search without exactly one match throws, so a quick but wrong result cannot pass as a
      // good time.
      if (found.length !== 1) throw new Error(`${term} is not found`)
    }
  }
}

/** Looks up a word. Returns how many bytes were read in addition to its entry. */
async function countExtraBytes({ id, engine, records, counter }: TestDictionary): Promise<number> {
  // Discards what was counted before, so that the figure belongs to this look-up alone.
  counter.bytesRead = 0
  const record = records[records.length >> 1]!
  const request = { dictionaryTermName: record.id }
  await engine.getDictionaryDefinition(request, [id], { [id]: dictionary })
  // The entry is measured as UTF-8 JSON: if it takes 90 bytes and 90 were read, the result is 0.
  return counter.bytesRead - encoder.encode(JSON.stringify(record)).length
}

export async function measureDictionary(): Promise<{
  extraBytes: number
  searchTimeRatio: number
  longTasks: number
}> {
  const [small, large] = [await createTestDictionary(SMALL_SIZE), await createTestDictionary(LARGE_SIZE)]
  const { longTasks } = await countLongTasks(large.loadIndexes)
  const searches = [await createSearchTask(small), await createSearchTask(large)]
  const [timeInSmall = NaN, timeInLarge = NaN] = await getFastestTimes(...searches)
  return { extraBytes: await countExtraBytes(large), searchTimeRatio: timeInLarge / timeInSmall, longTasks }
}
