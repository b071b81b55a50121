import { createFieldAccessors } from '@/core/createFieldAccessors'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import type { ProgressState } from '@/progress/store/ProgressState'
import {
  InTextLocator,
  InTextRangeLocator,
  ParagraphLocator,
  type PublicationLocator,
  RangeLocator,
} from '@/reader/text/LocatorModel'
import type { OffsetPair } from '@/reader/text/stableOffsets'
import type { TrackingTask } from '@/reader/tracking/TrackingTask'

const logger = getLogger('ProgressStore')
const { read, write } = createFieldAccessors<ProgressState>()

/** Returns true if a position, or the start of a range, is inside the area. The end of the area is already outside. */
export function isInsideArea(area: RangeLocator | null, locator: PublicationLocator): boolean {
  const point = locator instanceof RangeLocator ? locator.startLocator : locator
  if (!(point instanceof ParagraphLocator)) {
    logger.warn(`Wrong locator format: ${JSON.stringify(locator)}`)
    return false
  }
  return area !== null && !point.precedes(area.startLocator) && point.precedes(area.endLocator)
}

/** Returns NaN if there is no paragraph. Every comparison with NaN is false. */
const getParagraphNumber = (locator?: PublicationLocator): number =>
  locator instanceof ParagraphLocator ? locator._paragraphNumber : NaN

/** Merges the ranges of one paragraph that overlap or touch. */
function mergeOverlappingRanges(ranges: InTextRangeLocator[]): InTextRangeLocator[] {
  const sorted = ranges.toSorted(
    (one, other) => one.startLocator.logicalCharOffset - other.startLocator.logicalCharOffset,
  )
  const merged: InTextRangeLocator[] = []
  for (const range of sorted) {
    const last = merged.at(-1)
    const { startLocator, endLocator } = range
    if (!last || startLocator.logicalCharOffset > last.endLocator.logicalCharOffset) merged.push(range)
    else if (endLocator.logicalCharOffset > last.endLocator.logicalCharOffset) {
      merged[merged.length - 1] = new InTextRangeLocator(last.startLocator, endLocator)
    }
  }
  return merged
}

/**
 * The part of the open publication that is visible (`readingArea`), and what was read of it. `returnReadingArea` is the
 * area to which the text returns after a rotation of the screen.
 */
export const readingAreaGetters = {
  getReadingArea: read('readingArea'),
  getReturnReadingArea: read('returnReadingArea'),
  getReturnTop: read('returnTop'),
  isInsideReadingArea:
    ({ readingArea }: ProgressState) =>
    (locator: PublicationLocator): boolean =>
      isInsideArea(readingArea, locator),
  isParaInReadingArea:
    ({ readingArea }: ProgressState) =>
    (paraId: string): boolean => {
      const number = Number(/\d+/.exec(paraId)?.[0] ?? NaN)
      return (
        number >= getParagraphNumber(readingArea?.startLocator) &&
        number <= getParagraphNumber(readingArea?.endLocator)
      )
    },
  isMetaBlockInViewPort: read('metaBlockInViewPort'),
  getCurrentTrackingTask: (state: ProgressState): TrackingTask | undefined => state.trackingTasks[0],
  getReadParagraphRanges: read('readParagraphRanges'),
  isInsideReadRanges:
    ({ readParagraphRanges }: ProgressState) =>
    (paraId: string, [start, end]: OffsetPair): boolean =>
      readParagraphRanges[paraId]?.some(
        ({ startLocator, endLocator }) =>
          startLocator.logicalCharOffset <= start && end <= endLocator.logicalCharOffset,
      ) ?? false,
}

export const readingAreaMutations = {
  setReadingArea: write('readingArea'),
  setReturnReadingArea(
    state: ProgressState,
    { readingArea, top }: { readingArea: RangeLocator | null; top?: number },
  ): void {
    state.returnReadingArea = readingArea
    state.returnTop = top
  },
  clearReadingArea(state: ProgressState): void {
    state.readingArea = null
  },
  clearReturnReadingArea(state: ProgressState): void {
    state.returnReadingArea = null
  },
  setMetaBlockInViewPort: write('metaBlockInViewPort'),
  setTrackingTask(state: ProgressState, { trackingTasks = [] }: { trackingTasks?: TrackingTask[] }): void {
    state.trackingTasks = trackingTasks
  },
  removeTrackingTask(state: ProgressState, { type }: Pick<TrackingTask, 'type'>): void {
    const removedIndex = state.trackingTasks.findIndex((task) => task.type === type)
    state.trackingTasks = state.trackingTasks.filter((_task, index) => index !== removedIndex)
  },
  /** Adds a range to `readParagraphRanges`. */
  saveReadParaRange(
    state: ProgressState,
    {
      startRangeLocator: start,
      endRangeLocator: end,
    }: { startRangeLocator: InTextLocator; endRangeLocator: InTextLocator },
  ): void {
    const { prefixedParagraphId: paraId } = start
    const ranges = state.readParagraphRanges[paraId] ?? []
    state.readParagraphRanges[paraId] = mergeOverlappingRanges([
      ...ranges,
      new InTextRangeLocator(start, end),
    ])
  },
}

export const readingAreaActions = {
  /** Unlike the mutation with the same name, also clears the area to which the text returns after a rotation. */
  async clearReadingArea(store: ActionStore<ProgressState>): Promise<void> {
    store.commit('ProgressStore/clearReadingArea')
    store.commit('ProgressStore/clearReturnReadingArea')
  },
}
