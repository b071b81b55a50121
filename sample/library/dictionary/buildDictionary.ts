import type { ShortRecord } from '@/dictionary/offline/LearnersEntry'
import { escapeText } from '../publishing/markedText'
import type { Publication } from '../publishing/Publication'
import { digest, storedFile } from '../publishing/storedFile'
import { createDictionaryFiles } from './createDictionaryFiles'
import { readForms, readWords, type WordRecord } from './readDictionary'

export const SHORT_DICTIONARY = 'learners-short'

const toRecord = ({ word, partOfSpeech, pronunciation, meaning }: WordRecord): ShortRecord => ({
  id: word,
  l: { n: word, s: partOfSpeech, p: escapeText(pronunciation) },
  d: escapeText(meaning),
})

/** The short dictionary as devices load it. It stands in no catalogue. */
export function buildDictionary(): Publication<undefined> {
  const forms = readForms()
  const contents = createDictionaryFiles(readWords().map(toRecord), (id) => forms.get(id) ?? [])
  const files = contents.map(([name, content]) => storedFile('content', name, content))
  const version = digest(...files.map(({ name, hash }) => name + hash))
  return { id: SHORT_DICTIONARY, version, files, entry: undefined }
}
