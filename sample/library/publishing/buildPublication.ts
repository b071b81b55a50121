import { buildNarration, narrationPace } from './buildNarration'
import { buildText, type PublicationText } from './buildText'
import { drawCover, drawPicture } from './drawPictures'
import type { Publication } from './Publication'
import { sizeOfAssets } from './sizeOfAssets'
import { digest, storedFile } from './storedFile'
import type { Work } from './Work'

const silentPace = 140

/** Everything that the application reads of a work: its files and its entry in the catalogue. */
export async function buildPublication(
  id: string,
  work: Work,
  text: PublicationText = buildText(work),
): Promise<Publication> {
  const { info, narration } = work
  const { content, index, toc, offsets, wordsCount } = text
  const covers = await drawCover(work.cover)
  const pictures = await Promise.all([...work.pictures].map(([name, picture]) => drawPicture(name, picture)))
  const spoken = buildNarration(narration, offsets)
  const files = [
    storedFile('content', 'index.json', JSON.stringify(index)),
    storedFile('content', 'content.html', content),
    ...covers,
    ...pictures.flat(),
    ...spoken,
  ]
  const about = {
    slug: info.slug,
    yrnId: info.yrnId,
    name: info.title,
    author: info.authors.map(({ name }) => name).join(', '),
    authorList: info.authors,
    category: info.category,
    genres: info.genres,
    difficulty: info.difficulty,
    language: info.language,
    date: `${info.year}-01-01`,
    shortDescription: info.shortDescription,
    audio: narration.size > 0,
    readingTime: Math.round((wordsCount / silentPace) * 60_000),
    wordsCount,
    weight: 5,
    cover: Object.fromEntries(covers.map(({ name, hash }) => [name, hash])),
    toc,
  }
  const details = {
    fileName: id,
    originalFileName: 'text.md',
    description: info.description,
    collection: info.collection,
    paragraphsNumber: Object.keys(index).length,
    totalCharacters: offsets.reduce((total, words) => total + (words.at(-1)?.[1] ?? 0), 0),
    wordsPerMinute: narrationPace(narration.values()) ?? silentPace,
    mediaSize: sizeOfAssets(spoken, 'audio'),
    trimmed_silence: false,
  }
  const version = digest(JSON.stringify([about, details, files.map(({ name, hash }) => [name, hash])]))
  const published = { version, publish: { version: { value: version.slice(0, 7) } } }
  files.push(storedFile('content', 'meta.json', JSON.stringify({ ...about, ...details, ...published })))
  return {
    id,
    version,
    files,
    entry: { id, type: 'Book', ...about, ...published, accessStatus: info.accessStatus ?? 'Available' },
  }
}
