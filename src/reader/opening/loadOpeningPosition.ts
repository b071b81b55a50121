import { AppConstants } from '@/core/constants/AppConstants'
import type { AppStore } from '@/core/readerStore'
import { deserialize, ParagraphLocator, RangeLocator } from '@/reader/text/LocatorModel'

/** Where the reader opens a publication. `PublicationOpenParameters` explains the fields. */
export interface OpeningPosition {
  paraId: string
  requiredLocator: string
}

function getEndParagraphNumber(range: unknown): number | undefined {
  const end = range instanceof RangeLocator ? range.endLocator : range
  return end instanceof ParagraphLocator ? end._paragraphNumber : undefined
}

/**
 * Returns whether the reading area reaches the end of the last text that the user has read or heard. If it does not,
 * the user has gone back in a finished book, and continues there.
 */
function isAtEndOfProgress(
  store: AppStore,
  publication: { publicationId: string; type: string },
  readingArea: RangeLocator | null,
): boolean {
  const lastRange = store.getters['ProgressStore/getCurrentProgressRanges'](publication).at(-1)
  const progressEnd = lastRange && getEndParagraphNumber(deserialize(lastRange.range))
  const readingAreaEnd = getEndParagraphNumber(readingArea)
  return progressEnd !== undefined && readingAreaEnd !== undefined && progressEnd <= readingAreaEnd
}

/**
 * Returns the user's last reading position, or the start of the text if they have finished the book. Without a reading
 * position, for example in the editor, returns `defaultPosition`.
 */
export async function loadOpeningPosition(
  store: AppStore,
  publicationId: string,
  publicationType: string,
  defaultPosition: OpeningPosition,
): Promise<OpeningPosition> {
  const [position, { readPercent }] = await Promise.all([
    store.dispatch('ProgressStore/loadPreviousReadingPosition', { publicationId, publicationType }),
    store.dispatch('ProgressStore/fetchProgressSummaryByPublicationId', { publicationId }),
  ])
  if (!position) return defaultPosition
  const isFinished =
    readPercent >= AppConstants.COMPLETED_PERCENT_BORDER &&
    isAtEndOfProgress(store, { publicationId, type: publicationType }, position.readingArea)
  return {
    paraId: isFinished
      ? store.getters['PublicationStore/getFirstContentParagraph'](publicationId)
      : position.openLocator || '',
    requiredLocator: position.requiredLocator,
  }
}
