/** In px: the smallest distance between the tops of two expanded notes. */
const MIN_DISTANCE = 118

/** Returns the tops of the expanded notes of a paragraph, moved down where notes would overlap. */
export function avoidNoteOverlaps(markTops: number[]): number[] {
  const noteTops: number[] = []
  for (const top of markTops) {
    // A note whose text was not found has the top 0. It does not move the next note.
    const previous = noteTops.at(-1)
    noteTops.push(previous ? Math.max(top, previous + MIN_DISTANCE) : top)
  }
  return noteTops
}
