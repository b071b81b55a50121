import { AppConstants } from '@/core/constants/AppConstants'
import type { AppStore } from '@/core/store'
import { deserialize, ParagraphLocator, RangeLocator } from '@/reader/text/LocatorModel'

/** Where the reader opens a publication, and what must be in view there. */
export interface OpeningPlace {
  paraId: string
  requiredLocator: string
}

function getLastParagraph(range: unknown): number | undefined {
  const end = range instanceof RangeLocator ? range.endLocator : range
  return end instanceof ParagraphLocator ? end._paragraphNumber : undefined
}

/** The last reading position; a book that was read to its end starts again. */
export async function findOpeningPlace(
  store: AppStore,
  publicationId: string,
  publicationType: string,
  otherwise: OpeningPlace,
): Promise<OpeningPlace> {
  const position = await store.dispatch('ProgressStore/loadPreviousReadingPosition', {
    publicationId,
    publicationType,
  })
  if (!position) return otherwise
  const { readPercent } = await store.dispatch('ProgressStore/fetchProgressSummaryByPublicationId', {
    publicationId,
  })
  const ranges = store.getters['ProgressStore/getCurrentProgressRanges']({
    publicationId,
    type: publicationType,
  })
  const lastRange = ranges.at(-1)
  const readTo = lastRange && getLastParagraph(deserialize(lastRange.range))
  const seenTo = getLastParagraph(position.readingArea)
  const isFinished =
    readPercent >= AppConstants.COMPLETED_PERCENT_BORDER &&
    readTo !== undefined &&
    seenTo !== undefined &&
    readTo <= seenTo
  return {
    paraId: isFinished
      ? store.getters['PublicationStore/getFirstContentParagraph'](publicationId)
      : position.openLocator || '',
    requiredLocator: position.requiredLocator,
  }
}
