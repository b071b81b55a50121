import type { IndexEntry } from '../../library/publishing/assembleText'
import { fileMapName, type FileMap } from '../../library/publishing/writePublication'
import type { Publications } from '../files/Publications'
import { getParagraphText } from './getParagraphText'

export interface PublishedParagraph {
  id: string
  publicationId: string
  /** As the paragraph is called in its book. */
  paraId: string
  text: string
}

/** The paragraphs of a published book in their order; none where only its record is there. */
export async function readPublishedParagraphs(
  { read: file }: Publications,
  publicationId: string,
): Promise<PublishedParagraph[]> {
  const mapFile = await file(publicationId, fileMapName)
  if (!mapFile) return []
  const { map } = JSON.parse(mapFile.toString()) as FileMap
  const [index, content] = await Promise.all(
    ['index.json', 'content.html'].map((name) => file(publicationId, map[name] ?? '')),
  )
  if (!index || !content) return []
  return Object.values(JSON.parse(index.toString()) as Record<string, IndexEntry>).map(
    ({ id, start, offset }) => ({
      id: `${publicationId}/${id}`,
      publicationId,
      paraId: id,
      text: getParagraphText(content.subarray(start, start + offset).toString()),
    }),
  )
}
