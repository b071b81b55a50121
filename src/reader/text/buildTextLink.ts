import { buildPublicationLink, type PublicationLinkParts } from '@/core/utilities/buildPublicationLink'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

interface TextLinkParts extends PublicationLinkParts {
  locator?: InTextRangeLocator | null
  /** The block ids of the start and end. If they are missing, they are looked up in the text on the page. */
  blockIds?: (string | null | undefined)[]
}

/** Returns the URL that opens a publication at a passage and highlights it. */
export function buildTextLink({ locator, blockIds, ...parts }: TextLinkParts): string {
  const link = buildPublicationLink(parts)
  if (!locator) return link
  const { startLocator, endLocator } = locator
  const [startBlockId, endBlockId] =
    blockIds ?? [startLocator, endLocator].map((end) => ContentDomUtils.getBlockIdByLocator(end))
  // The start and the end of a selection must both have block ids, or both have paragraph ids.
  const selection =
    startBlockId && endBlockId
      ? SelectionStringUtils.createSelectionStringWithBlockId(locator, startBlockId, endBlockId)
      : SelectionStringUtils.createSelectionStringFromLocator(locator)
  return `${link}paraId=${startLocator.prefixedParagraphId}&selectionString=${selection}`
}
