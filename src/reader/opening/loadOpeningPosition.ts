import { AppConstants } from '@/core/constants/AppConstants'
import type { AppStore } from '@/core/readerStore'
import { deserialize, ParagraphLocator, RangeLocator } from '@/reader/text/LocatorModel'

/** Where the reader opens a publication, and what must be in view there. */
export interface OpeningPosition {
  paraId: string
  requiredLocator: string
}

function getLastParagraph(range: unknown): number | undefined {
  const end = range instanceof RangeLocator ? range.endLocator : range
  return end instanceof ParagraphLocator ? end._paragraphNumber : undefined
}

function isLastRangeSeen(
  store: AppStore,
  publication: { publicationId: string; type: string },
  area: RangeLocator | null,
): boolean {
  const lastRange = store.getters['ProgressStore/getCurrentProgressRanges'](publication).at(-1)
  const readTo = lastRange && getLastParagraph(deserialize(lastRange.range))
  const seenTo = getLastParagraph(area)
  return readTo !== undefined && seenTo !== undefined && readTo <= seenTo
}

/** The last reading position; a book that was read to its end starts again. */
export async function loadOpeningPosition(
  store: AppStore,
  publicationId: string,
  publicationType: string,
  otherwise: OpeningPosition,
): Promise<OpeningPosition> {
  const [position, { readPercent }] = await Promise.all([
    store.dispatch('ProgressStore/loadPreviousReadingPosition', { publicationId, publicationType }),
    store.dispatch('ProgressStore/fetchProgressSummaryByPublicationId', { publicationId }),
  ])
  if (!position) return otherwise
  const isFinished =
    readPercent >= AppConstants.COMPLETED_PERCENT_BORDER &&
    isLastRangeSeen(store, { publicationId, type: publicationType }, position.readingArea)
  return {
    paraId: isFinished
      ? store.getters['PublicationStore/getFirstContentParagraph'](publicationId)
      : position.openLocator || '',
    requiredLocator: position.requiredLocator,
  }
}
