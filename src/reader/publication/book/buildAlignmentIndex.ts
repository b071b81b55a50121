import type { AlignmentIndexFile } from '@/assets/PublicationFiles'
import type { AlignmentIndexEntry } from '@/reader/publication/ParagraphAlignment'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

/** Returns the narrated paragraphs of a book. `paraRange` limits them to those of a preview. */
export function buildAlignmentIndex(
  file: AlignmentIndexFile,
  paraRange?: ParagraphRange | null,
): AlignmentIndexEntry[] {
  // Compares numbers, because the first and the last paragraph of the preview may not be narrated.
  const first = paraRange?.start ? ContentDomUtils.getParaNum(paraRange.start) : 0
  const end = paraRange?.end ? ContentDomUtils.getParaNum(paraRange.end) : Infinity
  return file
    .filter(({ id }) => ContentDomUtils.getParaNum(id) >= first && ContentDomUtils.getParaNum(id) < end)
    .map(({ id, offset: [start, offset] }, index) => ({ id, index, start, offset }))
}
