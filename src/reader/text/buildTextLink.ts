import { buildPublicationLink, type PublicationLinkParts } from '@/core/utilities/buildPublicationLink'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

/** The address of a publication that opens at a place in its text and marks it. */
export function buildTextLink({
  locator,
  ...parts
}: PublicationLinkParts & { locator?: InTextRangeLocator | null }): string {
  const link = buildPublicationLink(parts)
  if (!locator) return link
  const { startLocator, endLocator } = locator
  const startBlockId = ContentDomUtils.getBlockIdByLocator(startLocator)
  const endBlockId = ContentDomUtils.getBlockIdByLocator(endLocator)
  // A reader takes both ends for blocks or both for paragraph numbers.
  const selection =
    startBlockId && endBlockId
      ? SelectionStringUtils.createSelectionStringWithBlockId(locator, startBlockId, endBlockId)
      : SelectionStringUtils.createSelectionStringFromLocator(locator)
  return `${link}paraId=${startLocator.prefixedParagraphId}&selectionString=${selection}`
}
