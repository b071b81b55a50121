import type { ReadStore } from '@/core/readerStore'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { BookmarkMaterial } from '@/materials/records/BookmarkMaterial'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

interface BlockPlace {
  blockId: string
  /** Prefixed; none when the book has no such block any more. */
  paragraphId?: string
}

export type FindBlock = (blockId: string) => BlockPlace

/** A paragraph to which the publisher has given no lasting id goes by its own. */
export const getBlockId = (store: ReadStore, paragraphId: string): string =>
  store.getters['BookStore/getBlockIdByParaId'](paragraphId) || paragraphId

/** Which paragraph carries a block today: a book that was published anew has other numbers. */
export function createBlockFinder(store: ReadStore): FindBlock {
  const paragraphs = store.getters['BookStore/getParagraphsSummary']()
  const places = new Map<string, BlockPlace>()
  for (const { id, blockId } of Object.values(paragraphs)) {
    if (blockId) places.set(blockId, { blockId, paragraphId: id })
  }
  return (blockId) =>
    places.get(blockId) ??
    (paragraphs[blockId] ? { blockId: getBlockId(store, blockId), paragraphId: blockId } : { blockId })
}

/** The same words where they stand today; nothing when they have not moved. */
function findMove(
  { blockId }: { blockId: string },
  start: InTextLocator,
  end: InTextLocator,
  find: FindBlock,
) {
  const place = find(blockId)
  const { paragraphId } = place
  if (!paragraphId || (place.blockId === blockId && paragraphId === start.prefixedParagraphId))
    return undefined
  const movedStart = new InTextLocator(paragraphId, start.logicalCharOffset)
  const endId = end.equalsByBasis(start)
    ? paragraphId
    : end._paragraphNumber + movedStart._paragraphNumber - start._paragraphNumber
  const movedEnd = new InTextLocator(endId, end.logicalCharOffset)
  return { blockId: place.blockId, paragraphId, start: movedStart, end: movedEnd }
}

export function moveAnnotationToBlock(annotation: AnnotationMaterial, find: FindBlock): AnnotationMaterial {
  const move = findMove(annotation, annotation.start, annotation.end, find)
  return move ? new AnnotationMaterial({ ...annotation, ...move }) : annotation
}

export function moveBookmarkToBlock(bookmark: BookmarkMaterial, find: FindBlock): BookmarkMaterial {
  const { startLocator, endLocator } = bookmark.locator
  const move = findMove(bookmark, startLocator, endLocator, find)
  if (!move) return bookmark
  const { blockId, paragraphId, start, end } = move
  return new BookmarkMaterial({
    ...bookmark,
    blockId,
    paragraphId,
    locator: new InTextRangeLocator(start, end),
  })
}
