import type { IndexEntry } from '../../library/publishing/assembleText'
import { fileMapName, type FileMap } from '../../library/publishing/writePublication'
import type { Publications } from '../files/Publications'
import { getParagraphText } from './getParagraphText'

export interface PublishedParagraph {
  /** An id that is unique in the whole library. */
  id: string
  publicationId: string
  paraId: string
  text: string
}

/** Reads the paragraphs of a published book. Returns an empty list if only its catalogue entry exists. */
export async function readPublishedParagraphs(
  publications: Publications,
  publicationId: string,
): Promise<PublishedParagraph[]> {
  const mapFile = await publications.read(publicationId, fileMapName)
  if (!mapFile) return []
  const { map } = JSON.parse(mapFile.toString()) as FileMap
  const [index, content] = await Promise.all(
    ['index.json', 'content.html'].map((name) => publications.read(publicationId, map[name])),
  )
  if (!index || !content) return []
  return Object.values(JSON.parse(index.toString()) as Record<string, IndexEntry>).map(
    ({ id, start, offset: length }) => ({
      id: `${publicationId}/${id}`,
      publicationId,
      paraId: id,
      text: getParagraphText(content.subarray(start, start + length).toString()),
    }),
  )
}
