import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import {
  deserialize,
  ParagraphLocator,
  PublicationEndLocator,
  RangeLocator,
} from '@/reader/text/LocatorModel'

/** Returns the entry of a paragraph. If the paragraph does not exist, returns the next one, or else the last one. */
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

/** Like `findNearestEntry`, but `position` can also be a serialized locator. If that is a range, its start is used. */
export function findEntryAtPosition(
  content: ContentIndexEntry[],
  contentIndex: Readonly<Record<string, ContentIndexEntry>>,
  position: string,
): ContentIndexEntry | undefined {
  const locator = deserialize(ContentDomUtils.prefixedParaIdToLocator(position))
  const start = locator instanceof RangeLocator ? locator.startLocator : locator
  if (start instanceof ParagraphLocator)
    return findNearestEntry(content, contentIndex, start.prefixedParagraphId)
  return content.at(start instanceof PublicationEndLocator ? -1 : 0)
}
