import { isInsideArea } from '@/progress/store/readingAreaKeys'
import {
  InTextLocator,
  InTextRangeLocator,
  ParagraphLocator,
  type PublicationLocator,
  type RangeLocator,
} from '@/reader/text/LocatorModel'

/** The user's position in a publication: how far they have listened and read, and what was visible last. */
export interface ReadingPosition {
  audioLocator: PublicationLocator
  readingLocator: PublicationLocator
  readingArea: RangeLocator | null
}

export interface OpeningLocators {
  /** Where the text is opened; null for its beginning. */
  openLocator: string | null
  /** The audio position if it was visible, otherwise empty. It must be visible again when the text is opened. */
  requiredLocator: string
  readingArea: RangeLocator | null
}

/**
 * Serializes a position. Returns "para_12" for a whole paragraph, and a range of one character, such as "12.7.8", for a
 * position in its text. Returns null for the start or end of the publication.
 */
function serializePosition(locator: PublicationLocator): string | null {
  if (!(locator instanceof ParagraphLocator)) return null
  if (!(locator instanceof InTextLocator)) return locator.prefixedParagraphId
  const end = new InTextLocator(locator.paragraphId, locator.logicalCharOffset + 1)
  return new InTextRangeLocator(locator, end).serialize()
}

/** Returns where a publication opens for a user who has this position in it. */
export function getOpeningLocators({
  audioLocator,
  readingLocator,
  readingArea,
}: ReadingPosition): OpeningLocators {
  const isAudioInArea = audioLocator instanceof InTextLocator && isInsideArea(readingArea, audioLocator)
  const latest = audioLocator.follows(readingLocator) ? audioLocator : readingLocator
  return {
    openLocator: serializePosition(readingArea?.startLocator ?? latest),
    requiredLocator: (isAudioInArea && serializePosition(audioLocator)) || '',
    readingArea,
  }
}
