import { accessFields } from '@/core/accessFields'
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
const { read, write } = accessFields<ProgressState>()

export function isInside(area: RangeLocator | null, locator: PublicationLocator): boolean {
  const place = locator instanceof RangeLocator ? locator.startLocator : locator
  if (!(place instanceof ParagraphLocator)) {
    logger.warn(`Wrong locator format: ${JSON.stringify(locator)}`)
    return false
  }
  return area !== null && !place.precedes(area.startLocator) && place.precedes(area.endLocator)
}

const getNumber = (locator?: PublicationLocator): number =>
  locator instanceof ParagraphLocator ? locator._paragraphNumber : NaN

/** One range for all that overlap or touch. */
function joinRanges(ranges: InTextRangeLocator[]): InTextRangeLocator[] {
  const sorted = ranges.toSorted(
    (one, other) => one.startLocator.logicalCharOffset - other.startLocator.logicalCharOffset,
  )
  const joined: InTextRangeLocator[] = []
  for (const range of sorted) {
    const last = joined.at(-1)
    const { startLocator, endLocator } = range
    if (!last || startLocator.logicalCharOffset > last.endLocator.logicalCharOffset) joined.push(range)
    else if (endLocator.logicalCharOffset > last.endLocator.logicalCharOffset) {
      joined[joined.length - 1] = new InTextRangeLocator(last.startLocator, endLocator)
    }
  }
  return joined
}

/** What of the open publication is on the screen, and was read there. */
export const readingAreaGetters = {
  getReadingArea: read('readingArea'),
  getReturnReadingArea: read('returnReadingArea'),
  getReturnTop: read('returnTop'),
  isInsideReadingArea:
    ({ readingArea }: ProgressState) =>
    (locator: PublicationLocator): boolean =>
      isInside(readingArea, locator),
  isParaInReadingArea:
    ({ readingArea }: ProgressState) =>
    (paraId: string): boolean => {
      const number = Number(/\d+/.exec(paraId)?.[0] ?? NaN)
      return number >= getNumber(readingArea?.startLocator) && number <= getNumber(readingArea?.endLocator)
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
    const handled = state.trackingTasks.findIndex((task) => task.type === type)
    state.trackingTasks = state.trackingTasks.filter((_task, index) => index !== handled)
  },
  saveReadParaRange(
    state: ProgressState,
    {
      startRangeLocator: start,
      endRangeLocator: end,
    }: Record<`${'start' | 'end'}RangeLocator`, InTextLocator>,
  ): void {
    const { prefixedParagraphId: paraId } = start
    const known = state.readParagraphRanges[paraId] ?? []
    state.readParagraphRanges[paraId] = joinRanges([...known, new InTextRangeLocator(start, end)])
  },
}

export const readingAreaActions = {
  async clearReadingArea(store: ActionStore<ProgressState>): Promise<void> {
    store.commit('ProgressStore/clearReadingArea')
    store.commit('ProgressStore/clearReturnReadingArea')
  },
}
