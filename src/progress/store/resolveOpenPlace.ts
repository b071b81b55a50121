import { isInside } from '@/progress/store/readingAreaKeys'
import {
  InTextLocator,
  InTextRangeLocator,
  ParagraphLocator,
  type PublicationLocator,
  type RangeLocator,
} from '@/reader/text/LocatorModel'

export interface CurrentPosition {
  audioLocator: PublicationLocator
  readingLocator: PublicationLocator
  readingArea: RangeLocator | null
}

export interface ReadingPosition {
  openLocator: string | null
  /** The last heard word, when it was on the screen. */
  requiredLocator: string
  readingArea: RangeLocator | null
}

/** A place is opened by the one character behind it. */
function serializePlace(place: PublicationLocator): string | null {
  if (!(place instanceof ParagraphLocator)) return null
  if (!(place instanceof InTextLocator)) return place.prefixedParagraphId
  const end = new InTextLocator(place.paragraphId, place.logicalCharOffset + 1)
  return new InTextRangeLocator(place, end).serialize()
}

/** Where a publication that was read before opens. */
export function resolveOpenPlace({
  audioLocator,
  readingLocator,
  readingArea,
}: CurrentPosition): ReadingPosition {
  const isHeardThere = audioLocator instanceof InTextLocator && isInside(readingArea, audioLocator)
  const latest = audioLocator.follows(readingLocator) ? audioLocator : readingLocator
  return {
    openLocator: serializePlace(readingArea?.startLocator ?? latest),
    requiredLocator: (isHeardThere && serializePlace(audioLocator)) || '',
    readingArea,
  }
}
