import type { ReadStore } from '@/core/readerStore'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { BookmarkMaterial } from '@/materials/records/BookmarkMaterial'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

/*
 * When a book is published again, its paragraphs can get other numbers, but keep their block ids. Annotations and
 * bookmarks are therefore stored with the block id, and moved to the current paragraph when they are loaded.
 */

interface Block {
  blockId: string
  /** Such as "para_12". Undefined if the book no longer contains the block. */
  paragraphId?: string
}

/** Returns the paragraph that contains a block now. This can change when the book is published again. */
export type FindBlock = (blockId: string) => Block

/** Returns the paragraph's block id or, if it has none, the paragraph's own id. */
export const getBlockId = (store: ReadStore, paragraphId: string): string =>
  store.getters['BookStore/getBlockIdByParaId'](paragraphId) || paragraphId

/** Creates a `FindBlock` function for the open book. */
export function createBlockFinder(store: ReadStore): FindBlock {
  const paragraphs = store.getters['BookStore/getParagraphsSummary']()
  const blocks = new Map<string, Block>()
  for (const { id, blockId } of Object.values(paragraphs)) {
    if (blockId) blocks.set(blockId, { blockId, paragraphId: id })
  }
  return (blockId) => {
    const block = blocks.get(blockId)
    if (block) return block
    // The material was stored with the paragraph's id, because the paragraph had no block id at that time.
    return paragraphs[blockId] ? { blockId: getBlockId(store, blockId), paragraphId: blockId } : { blockId }
  }
}

/**
 * Returns the current position and block id of a material. Returns undefined if they have not changed, or if the book
 * no longer contains the block. The material then keeps its old position.
 */
function findNewPosition(
  { blockId }: { blockId: string },
  start: InTextLocator,
  end: InTextLocator,
  findBlock: FindBlock,
) {
  const block = findBlock(blockId)
  const { paragraphId } = block
  if (!paragraphId) return undefined
  const isUnchanged = block.blockId === blockId && paragraphId === start.prefixedParagraphId
  if (isUnchanged) return undefined
  const newStart = new InTextLocator(paragraphId, start.logicalCharOffset)
  // A range that ends in another paragraph still extends over the same number of paragraphs.
  const isInOneParagraph = end.equalsByBasis(start)
  const endParagraph = isInOneParagraph
    ? paragraphId
    : end._paragraphNumber + newStart._paragraphNumber - start._paragraphNumber
  const newEnd = new InTextLocator(endParagraph, end.logicalCharOffset)
  return { blockId: block.blockId, paragraphId, start: newStart, end: newEnd }
}

/** Returns the annotation with the current paragraph of its block. */
export function updateAnnotationPosition(
  annotation: AnnotationMaterial,
  findBlock: FindBlock,
): AnnotationMaterial {
  const position = findNewPosition(annotation, annotation.start, annotation.end, findBlock)
  return position ? new AnnotationMaterial({ ...annotation, ...position }) : annotation
}

/** Returns the bookmark with the current paragraph of its block. */
export function updateBookmarkPosition(bookmark: BookmarkMaterial, findBlock: FindBlock): BookmarkMaterial {
  const { startLocator, endLocator } = bookmark.locator
  const position = findNewPosition(bookmark, startLocator, endLocator, findBlock)
  if (!position) return bookmark
  const { blockId, paragraphId, start, end } = position
  return new BookmarkMaterial({
    ...bookmark,
    blockId,
    paragraphId,
    locator: new InTextRangeLocator(start, end),
  })
}
