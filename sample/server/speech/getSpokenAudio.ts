import { fileMapName, type FileMap } from '../../library/publishing/writePublication'
import { createToneAudio } from '../../library/createToneAudio'
import { listAllBooks } from '../files/listAllBooks'
import type { Publications } from '../files/Publications'
import { readPublishedParagraphs } from '../search/readPublishedParagraphs'
import { findPhrase } from '../search/TextIndex'
import { normalizeWord, splitWords } from '../search/terms'
import { getTextWords } from '../search/getTextWords'
import { cutRecording } from './cutRecording'

const frameSize = 14
const toneTime: [number, number] = [0, 300]

interface SpokenWords {
  paraId: string
  /** In the text, white space not counted. */
  start: number
  end: number
}

async function findWords(
  publications: Publications,
  bookId: string,
  phrase: string[],
): Promise<SpokenWords[]> {
  const paragraphs = await readPublishedParagraphs(publications, bookId)
  return paragraphs.flatMap(({ paraId, text }) =>
    findPhrase(getTextWords(text), phrase).map((found) => ({
      paraId,
      start: found[0]?.stableStart ?? 0,
      end: found.at(-1)?.stableEnd ?? 0,
    })),
  )
}

/** Where the narrator says the words, in ms of the paragraph's sound. */
function findTimes(alignment: Buffer, { paraId, start, end }: SpokenWords): [number, number] | undefined {
  const times: number[] = []
  for (let at = 0; at < alignment.length; at += frameSize) {
    const isSaid =
      `para_${alignment.readInt16BE(at)}` === paraId &&
      alignment.readInt16BE(at + 2) < end &&
      alignment.readInt16BE(at + 4) > start
    if (isSaid) times.push(alignment.readInt32BE(at + 6), alignment.readInt32BE(at + 10))
  }
  return times.length ? [Math.min(...times), Math.max(...times)] : undefined
}

/** The words in the voice of whoever reads a book in their language; a tone when nobody says them. */
export async function getSpokenAudio(
  publications: Publications,
  text: string,
  language: string,
): Promise<Buffer> {
  const phrase = splitWords(text).map(normalizeWord)
  const narrated = listAllBooks(publications.getCatalogue()).filter(
    (book) => book.audio && book.language === language,
  )
  for (const { id } of phrase.length ? narrated : []) {
    const [found] = await findWords(publications, id, phrase)
    const mapFile = found && (await publications.read(id, fileMapName))
    if (!mapFile) continue
    const { map } = JSON.parse(mapFile.toString()) as FileMap
    const [alignment, sound] = await Promise.all(
      ['alignment.dat', `${found.paraId}.m4a`].map((name) => publications.read(id, map[name] ?? '')),
    )
    const times = alignment && findTimes(alignment, found)
    if (times && sound?.toString('latin1', 4, 8) === 'ftyp') return cutRecording(sound, ...times)
  }
  return createToneAudio([toneTime])
}
