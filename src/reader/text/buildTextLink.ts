import { buildPublicationLink, type PublicationLinkParts } from '@/core/utilities/buildPublicationLink'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

interface TextLinkParts extends PublicationLinkParts {
  locator?: InTextRangeLocator | null
  /** Block ids of the start and end. Needed only if the page does not show this text. */
  blockIds?: (string | null | undefined)[]
}

/** Returns the URL that opens a publication at a passage and highlights it. */
export function buildTextLink({ locator, blockIds, ...parts }: TextLinkParts): string {
  const link = buildPublicationLink(parts)
  if (!locator) return link
  const { startLocator, endLocator } = locator
  const [startBlockId, endBlockId] =
    blockIds ?? [startLocator, endLocator].map((end) => ContentDomUtils.getBlockIdByLocator(end))
  // A link can contain block ids or paragraph ids, but not one of each.
  const selection =
    startBlockId && endBlockId
      ? SelectionStringUtils.createSelectionStringWithBlockId(locator, startBlockId, endBlockId)
      : SelectionStringUtils.createSelectionStringFromLocator(locator)
  return `${link}paraId=${startLocator.prefixedParagraphId}&selectionString=${selection}`
}
