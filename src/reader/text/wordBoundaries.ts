import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { getParagraphAt } from '@/reader/text/getParagraphAt'
import {
  InTextLocator,
  type PublicationEndLocator,
  PublicationStartLocator,
} from '@/reader/text/LocatorModel'

type WordBoundary = InTextLocator | PublicationStartLocator | PublicationEndLocator

/**
 * Returns the previous word boundary, which can be in the paragraph before. At the start of the first rendered
 * paragraph, returns the start of the publication.
 */
export function getPreviousLocator(locator: WordBoundary, root: ParentNode): WordBoundary {
  if (!(locator instanceof InTextLocator)) return locator
  const paragraph = getParagraphAt(locator, root)
  if (locator.logicalCharOffset === 0) {
    const previous = ContentDomUtils.getPreviousParagraph(paragraph)
    return previous
      ? new InTextLocator(previous.id, ContentTextUtils.calculateContentStableLength(previous))
      : new PublicationStartLocator()
  }
  const offset = ContentTextUtils.getPreviousStableOffset(locator.logicalCharOffset, paragraph)
  if (offset === null) throw new Error("Couldn't find previous stableCharOffset.")
  return new InTextLocator(locator.paragraphId, offset)
}

/** Returns the next word boundary, which can be in the next paragraph. Throws an error at the end of the last one. */
export function getNextLocator(locator: WordBoundary, root: ParentNode): WordBoundary {
  if (!(locator instanceof InTextLocator)) return locator
  const paragraph = getParagraphAt(locator, root)
  const offset = ContentTextUtils.getNextStableOffset(locator.logicalCharOffset, paragraph)
  if (offset !== null) return new InTextLocator(locator.paragraphId, offset)
  const next = ContentDomUtils.getNextParagraph(paragraph)
  if (!next) throw new Error("Couldn't find next paragraph.")
  return new InTextLocator(next.id, 0)
}
