import { buildPublicationLink, type PublicationLinkParts } from '@/core/utilities/buildPublicationLink'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

interface TextLinkParts extends PublicationLinkParts {
  locator?: InTextRangeLocator | null
  /** Of both ends, when the text on the screen is another one. */
  blockIds?: (string | null | undefined)[]
}

/** The address of a publication that opens at a place in its text and marks it. */
export function buildTextLink({ locator, blockIds, ...parts }: TextLinkParts): string {
  const link = buildPublicationLink(parts)
  if (!locator) return link
  const { startLocator, endLocator } = locator
  const [startBlockId, endBlockId] =
    blockIds ?? [startLocator, endLocator].map((end) => ContentDomUtils.getBlockIdByLocator(end))
  // A reader takes both ends for blocks or both for paragraph numbers.
  const selection =
    startBlockId && endBlockId
      ? SelectionStringUtils.createSelectionStringWithBlockId(locator, startBlockId, endBlockId)
      : SelectionStringUtils.createSelectionStringFromLocator(locator)
  return `${link}paraId=${startLocator.prefixedParagraphId}&selectionString=${selection}`
}
