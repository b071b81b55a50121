import type { ShortRecord } from '@/dictionary/offline/LearnersEntry'
import { escapeText } from '../publishing/markedText'
import type { Publication } from '../publishing/Publication'
import { digest, createStoredFile } from '../publishing/createStoredFile'
import { createDictionaryFiles } from './createDictionaryFiles'
import { readForms, readWords, type WordRecord } from './readDictionary'

export const SHORT_DICTIONARY = 'learners-short'

const toShortRecord = ({ word, partOfSpeech, pronunciation, meaning }: WordRecord): ShortRecord => ({
  id: word,
  l: { n: word, s: partOfSpeech, p: escapeText(pronunciation) },
  d: escapeText(meaning),
})

/** Builds the short dictionary that devices download. The catalogue doesn't list it. */
export function buildDictionary(): Publication<undefined> {
  const forms = readForms()
  const contents = createDictionaryFiles(readWords().map(toShortRecord), (id) => forms.get(id) ?? [])
  const files = contents.map(([name, content]) => createStoredFile('content', name, content))
  const version = digest(...files.map(({ name, hash }) => name + hash))
  return { id: SHORT_DICTIONARY, version, files, entry: undefined }
}
