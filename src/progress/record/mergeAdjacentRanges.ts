import { InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'

const getStart = ({ range }: ProgressRange): number => range.startLocator._paragraphNumber
const getEnd = ({ range }: ProgressRange): number => range.endLocator._paragraphNumber

/** Finds the first place of a list that is known under a paragraph's number. */
class PlaceIndex {
  private readonly places = new Map<number, Set<number>>()

  add(paragraph: number, place: number): void {
    const known = this.places.get(paragraph)
    if (known) known.add(place)
    else this.places.set(paragraph, new Set([place]))
  }

  remove(paragraph: number, place: number): void {
    this.places.get(paragraph)?.delete(place)
  }

  first(paragraph: number): number | undefined {
    const places = this.places.get(paragraph)
    return places?.size ? Math.min(...places) : undefined
  }
}

/** Type and date are those of the range that joins the others. */
function span(from: ProgressRange, to: ProgressRange, { type, date }: ProgressRange, words: number) {
  const range = new InTextRangeLocator(from.range.startLocator, to.range.endLocator)
  return { range, type, date, wordsCount: words }
}

/** Joins ranges whose paragraphs follow each other; two ranges of one paragraph stay two. */
export function mergeAdjacentRanges(ranges: readonly ProgressRange[]): ProgressRange[] {
  const merged: (ProgressRange | undefined)[] = []
  const starts = new PlaceIndex()
  const ends = new PlaceIndex()

  function take(place: number | undefined): ProgressRange | undefined {
    const taken = place === undefined ? undefined : merged[place]
    if (!taken || place === undefined) return undefined
    starts.remove(getStart(taken), place)
    ends.remove(getEnd(taken), place)
    merged[place] = undefined
    return taken
  }
  function put(range: ProgressRange, place = merged.length): void {
    merged[place] = range
    starts.add(getStart(range), place)
    ends.add(getEnd(range), place)
  }

  for (const range of ranges) {
    const placeBefore = ends.first(getStart(range) - 1)
    const placeAfter = starts.first(getEnd(range) + 1)
    const before = take(placeBefore)
    const after = take(placeAfter)
    const words = (before?.wordsCount ?? 0) + range.wordsCount + (after?.wordsCount ?? 0)
    const joined = before || after ? span(before ?? range, after ?? range, range, words) : range
    put(joined, before && after ? undefined : (placeBefore ?? placeAfter))
  }
  return merged.filter((range) => range !== undefined)
}
