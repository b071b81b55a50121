import type { CompilationEntry, ExcerptItem, SectionItem } from '@/compilations/items/CompilationEntry'
import { readAlignment } from '@/compilations/items/itemAlignment'
import { getLogger } from '@/core/logging/Logger'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'
import { sanitizeParagraphs } from '@/reader/publication/book/sanitizeParagraphs'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

interface StoredPoint {
  paragraphId: string
  logicalCharOffset: number
}

interface StoredRange {
  startLocator: StoredPoint
  endLocator: StoredPoint
}

const logger = getLogger('CompilationsStore')

const isStoredRange = (value: unknown): value is StoredRange =>
  typeof value === 'object' && value !== null && 'startLocator' in value && 'endLocator' in value

const toPoint = ({ paragraphId, logicalCharOffset }: StoredPoint): InTextLocator =>
  new InTextLocator(paragraphId, logicalCharOffset)

function readPlace({ _id, locator, location }: CompilationItemDocument): InTextRangeLocator | undefined {
  const place = locator || location
  if (!place) return undefined
  if (place !== locator || isStoredRange(place)) {
    logger.warn(`The place of ${_id} is not stored as it should be`)
  }
  const range = isStoredRange(place)
    ? new InTextRangeLocator(toPoint(place.startLocator), toPoint(place.endLocator))
    : deserialize(String(place))
  return range instanceof InTextRangeLocator ? range : undefined
}

/** One broken excerpt must not keep the others from being read. */
function tryToReadPlace(document: CompilationItemDocument): InTextRangeLocator | undefined {
  try {
    return readPlace(document)
  } catch (error) {
    logger.error(`The place of ${document._id} cannot be read: ${error}`)
    return undefined
  }
}

const readSection = ({ _id, title, compilationId, createdAt }: CompilationItemDocument): SectionItem => ({
  _id,
  type: 'Section',
  title: title ?? '',
  compilationId,
  createdAt,
})

function readExcerpt(document: CompilationItemDocument, content: string): ExcerptItem {
  const { _id, audio, wordsCount = 0, alignment, language, publication, blockId } = document
  const locator = tryToReadPlace(document)
  return {
    _id,
    type: 'Selection',
    locator,
    location: locator?.serialize() ?? '',
    content,
    audio: typeof audio === 'string' ? audio : '',
    wordsCount,
    language: typeof language === 'string' ? language : undefined,
    alignment: readAlignment(alignment),
    publication: { ...(publication as ExcerptItem['publication'] | undefined) },
    blockId: typeof blockId === 'string' ? blockId : undefined,
  }
}

/** Other people's excerpts come here too: all texts are made safe once, before anything is built of them. */
export function readItems(documents: readonly CompilationItemDocument[]): CompilationEntry[] {
  const contents = sanitizeParagraphs(documents.map(({ content }) => String(content ?? '')))
  return documents.map((document, index) =>
    document.type === 'Section' ? readSection(document) : readExcerpt(document, contents[index] ?? ''),
  )
}
