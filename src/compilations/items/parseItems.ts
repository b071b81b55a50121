import type { ExcerptItem, ExcerptOrSection, SectionItem } from '@/compilations/items/ExcerptOrSection'
import { parseAlignment } from '@/compilations/items/itemAlignment'
import { getLogger } from '@/core/logging/Logger'
import type { SafeMarkup } from '@/core/SafeMarkup'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'
import { sanitizeParagraphs } from '@/reader/publication/book/sanitizeParagraphs'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

interface StoredPoint {
  paragraphId: string
  logicalCharOffset: number
}

/** The old format of locators, which are now stored as text. */
interface StoredRange {
  startLocator: StoredPoint
  endLocator: StoredPoint
}

const logger = getLogger('CompilationsStore')

const isStoredRange = (value: unknown): value is StoredRange =>
  typeof value === 'object' && value !== null && 'startLocator' in value && 'endLocator' in value

const toLocator = ({ paragraphId, logicalCharOffset }: StoredPoint): InTextLocator =>
  new InTextLocator(paragraphId, logicalCharOffset)

/** Returns the position in the book. Old documents have only `location`, or a locator in the old format. */
function parseLocator({ _id, locator, location }: CompilationItemDocument): InTextRangeLocator | undefined {
  const stored = locator || location
  if (!stored) return undefined
  const isOldFormat = !locator || isStoredRange(locator)
  if (isOldFormat) logger.warn(`The locator of ${_id} is stored in an old format`)
  const range = isStoredRange(stored)
    ? new InTextRangeLocator(toLocator(stored.startLocator), toLocator(stored.endLocator))
    : deserialize(String(stored))
  return range instanceof InTextRangeLocator ? range : undefined
}

/** Returns undefined for a damaged locator, so that the other excerpts can still be shown. */
function tryToParseLocator(document: CompilationItemDocument): InTextRangeLocator | undefined {
  try {
    return parseLocator(document)
  } catch (error) {
    logger.error(`The locator of ${document._id} is damaged: ${error}`)
    return undefined
  }
}

const parseSection = ({ _id, title, compilationId, createdAt }: CompilationItemDocument): SectionItem => ({
  _id,
  type: 'Section',
  title: title ?? '',
  compilationId,
  createdAt,
})

function parseExcerpt(document: CompilationItemDocument, content: SafeMarkup): ExcerptItem {
  const { _id, audio, wordsCount = 0, alignment, language, publication, blockId } = document
  const locator = tryToParseLocator(document)
  return {
    _id,
    type: 'Selection',
    locator,
    location: locator?.serialize() ?? '',
    content,
    audio: typeof audio === 'string' ? audio : '',
    wordsCount,
    language: typeof language === 'string' ? language : undefined,
    alignment: parseAlignment(alignment),
    publication: { ...(publication as ExcerptItem['publication'] | undefined) },
    blockId: typeof blockId === 'string' ? blockId : undefined,
  }
}

/** Sanitizes the text of the excerpts, because they can come from a compilation that another user has shared. */
export function parseItems(documents: readonly CompilationItemDocument[]): ExcerptOrSection[] {
  const contents = sanitizeParagraphs(documents.map(({ content }) => String(content ?? '')))
  return documents.map((document, index) =>
    document.type === 'Section' ? parseSection(document) : parseExcerpt(document, contents[index] ?? ''),
  )
}
