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
  /** Where the phrase starts and ends in the paragraph, in characters without white space. */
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

/** Reads an entry of "alignment.dat". `encodeWordTimes` has written it. */
const readWordEntry = (wordTimes: Buffer, position: number) => ({
  paraId: `para_${wordTimes.readInt16BE(position)}`,
  start: wordTimes.readInt16BE(position + 2),
  end: wordTimes.readInt16BE(position + 4),
  startMs: wordTimes.readInt32BE(position + 6),
  endMs: wordTimes.readInt32BE(position + 10),
})

/** Returns the start and end of the phrase in the paragraph's audio, in ms. */
function findPhraseTimes(
  wordTimes: Buffer,
  { paraId, start, end }: PhrasePosition,
): [startMs: number, endMs: number] | undefined {
  const times: number[] = []
  for (let position = 0; position < wordTimes.length; position += wordEntrySize) {
    const word = readWordEntry(wordTimes, position)
    const isInPhrase = word.paraId === paraId && word.start < end && word.end > start
    if (isInPhrase) times.push(word.startMs, word.endMs)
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
  const tone = createToneAudio([[0, toneDurationMs]])
  const phrase = splitWords(text).map(normalizeWord)
  if (!phrase.length) return tone
  const narratedBooks = listAllBooks(publications.getCatalogue()).filter(
    (book) => book.audio && book.language === language,
  )
  for (const { id } of narratedBooks) {
    const position = await findPhraseInBook(publications, id, phrase)
    const fileMap = position && (await publications.read(id, fileMapName))
    if (!fileMap) continue
    const { map } = JSON.parse(fileMap.toString()) as FileMap
    const [wordTimes, audio] = await Promise.all(
      ['alignment.dat', `${position.paraId}.m4a`].map((name) => publications.read(id, map[name])),
    )
    const times = wordTimes && findPhraseTimes(wordTimes, position)
    // Books that are generated for tests have WAV audio, which `cutRecording` cannot cut.
    const isMp4 = audio?.toString('latin1', 4, 8) === 'ftyp'
    if (times && isMp4) return cutRecording(audio, ...times)
  }
  return tone
}
