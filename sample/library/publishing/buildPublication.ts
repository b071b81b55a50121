import { buildNarration, getNarrationPace } from './buildNarration'
import { buildText, type PublicationText } from './buildText'
import { createCoverFiles, createImageFiles } from './createImageFiles'
import type { Publication } from './Publication'
import { getAssetSize } from './getAssetSize'
import { digest, createStoredFile } from './createStoredFile'
import type { Work } from './Work'

/** In words per minute. It determines the reading time, and the pace of books without narration. */
const DEFAULT_PACE = 140

/** Creates everything that the application loads of a work: its files and its entry in the catalogue. */
export async function buildPublication(
  id: string,
  work: Work,
  text: PublicationText = buildText(work),
): Promise<Publication> {
  const { info, narration } = work
  const { content, index, toc, offsets, wordsCount } = text
  const covers = await createCoverFiles(work.cover)
  const imageFiles = await Promise.all([...work.images].map(([name, image]) => createImageFiles(name, image)))
  const narrationFiles = buildNarration(narration, offsets)
  const files = [
    createStoredFile('content', 'index.json', JSON.stringify(index)),
    createStoredFile('content', 'content.html', content),
    ...covers,
    ...imageFiles.flat(),
    ...narrationFiles,
  ]
  const catalogueFields = {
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
    readingTime: Math.round((wordsCount / DEFAULT_PACE) * 60_000),
    wordsCount,
    weight: 5,
    cover: Object.fromEntries(covers.map(({ name, hash }) => [name, hash])),
    toc,
  }
  const metaFields = {
    fileName: id,
    originalFileName: 'text.md',
    description: info.description,
    collection: info.collection,
    paragraphsNumber: Object.keys(index).length,
    totalCharacters: offsets.reduce((total, words) => total + (words.at(-1)?.[1] ?? 0), 0),
    wordsPerMinute: getNarrationPace(narration.values()) ?? DEFAULT_PACE,
    mediaSize: getAssetSize(narrationFiles, 'audio'),
    trimmed_silence: false,
  }
  const version = digest(
    JSON.stringify([catalogueFields, metaFields, files.map(({ name, hash }) => [name, hash])]),
  )
  const versionFields = { version, publish: { version: { value: version.slice(0, 7) } } }
  files.push(
    createStoredFile(
      'content',
      'meta.json',
      JSON.stringify({ ...catalogueFields, ...metaFields, ...versionFields }),
    ),
  )
  return {
    id,
    version,
    files,
    entry: {
      id,
      type: 'Book',
      ...catalogueFields,
      ...versionFields,
      accessStatus: info.accessStatus ?? 'Available',
    },
  }
}
