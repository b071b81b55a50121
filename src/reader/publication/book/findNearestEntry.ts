import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import {
  deserialize,
  ParagraphLocator,
  PublicationEndLocator,
  RangeLocator,
} from '@/reader/text/LocatorModel'

/** The entry of a paragraph, else the next one that exists, else the last. */
export function findNearestEntry(
  content: ContentIndexEntry[],
  contentIndex: Readonly<Record<string, ContentIndexEntry>>,
  paraId: string,
): ContentIndexEntry | undefined {
  const number = ContentDomUtils.getParaNum(paraId)
  return (
    contentIndex[paraId] ??
    content.find(({ id }) => ContentDomUtils.getParaNum(id) >= number) ??
    content.at(-1)
  )
}

/** The same for "para_<n>" and for the text form of a locator, whose start counts. */
export function findEntryAtPosition(
  content: ContentIndexEntry[],
  contentIndex: Readonly<Record<string, ContentIndexEntry>>,
  place: string,
): ContentIndexEntry | undefined {
  const locator = deserialize(ContentDomUtils.prefixedParaIdToLocator(place))
  const start = locator instanceof RangeLocator ? locator.startLocator : locator
  if (start instanceof ParagraphLocator)
    return findNearestEntry(content, contentIndex, start.prefixedParagraphId)
  return content.at(start instanceof PublicationEndLocator ? -1 : 0)
}
