import { createToneAudio } from '../../library/createToneAudio'
import { wordEntrySize } from '../../library/publishing/encodeWordTimes'
import { fileMapName, type FileMap } from '../../library/publishing/writePublication'
import { listAllBooks } from '../files/listAllBooks'
import type { Publications } from '../files/Publications'
import { getTextWords } from '../search/getTextWords'
import { readPublishedParagraphs } from '../search/readPublishedParagraphs'
import { normalizeWord, splitWords } from '../search/terms'
import { findPhraseMatches } from '../search/TextIndex'
import { cutRecording } from './cutRecording'

const toneDurationMs = 300

interface PhrasePosition {
  paraId: string
  /** Stable offsets. */
  start: number
  end: number
}

async function findPhraseInBook(
  publications: Publications,
  bookId: string,
  phrase: string[],
): Promise<PhrasePosition | undefined> {
  const paragraphs = await readPublishedParagraphs(publications, bookId)
  for (const { paraId, text } of paragraphs) {
    const [words] = findPhraseMatches(getTextWords(text), phrase)
    if (words) return { paraId, start: words[0]?.stableStart ?? 0, end: words.at(-1)?.stableEnd ?? 0 }
  }
  return undefined
}

/** Returns the start and end of the words in the paragraph's audio, in ms. */
function findPhraseTimes(
  wordTimes: Buffer,
  { paraId, start, end }: PhrasePosition,
): [startMs: number, endMs: number] | undefined {
  const times: number[] = []
  for (let entry = 0; entry < wordTimes.length; entry += wordEntrySize) {
    const isInPhrase =
      `para_${wordTimes.readInt16BE(entry)}` === paraId &&
      wordTimes.readInt16BE(entry + 2) < end &&
      wordTimes.readInt16BE(entry + 4) > start
    if (isInPhrase) times.push(wordTimes.readInt32BE(entry + 6), wordTimes.readInt32BE(entry + 10))
  }
  return times.length ? [Math.min(...times), Math.max(...times)] : undefined
}

/**
 * Returns the audio for a text, cut out of the narration of a book that contains the text. Returns a tone if there is
 * no such book in this language.
 */
export async function getSpokenAudio(
  publications: Publications,
  text: string,
  language: string,
): Promise<Buffer> {
  const phrase = splitWords(text).map(normalizeWord)
  const narratedBooks = listAllBooks(publications.getCatalogue()).filter(
    (book) => book.audio && book.language === language,
  )
  for (const { id } of phrase.length ? narratedBooks : []) {
    const position = await findPhraseInBook(publications, id, phrase)
    const fileMap = position && (await publications.read(id, fileMapName))
    if (!fileMap) continue
    const { map } = JSON.parse(fileMap.toString()) as FileMap
    const [wordTimes, audio] = await Promise.all(
      ['alignment.dat', `${position.paraId}.m4a`].map((name) => publications.read(id, map[name] ?? '')),
    )
    const times = wordTimes && findPhraseTimes(wordTimes, position)
    // Books that are generated for tests have WAV audio, which `cutRecording` cannot cut.
    const isMp4 = audio?.toString('latin1', 4, 8) === 'ftyp'
    if (times && isMp4) return cutRecording(audio, ...times)
  }
  return createToneAudio([[0, toneDurationMs]])
}
