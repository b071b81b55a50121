/** In px: from the top of one expanded note to that of the next. */
const EXPANDED_HEIGHT = 118

/** The tops of the notes of a paragraph, in their order, moved apart where they would lie on each other. */
export const avoidNoteOverlaps = (tops: number[]): number[] =>
  tops.reduce<number[]>((spaced, top) => {
    const before = spaced.at(-1)
    return [...spaced, before ? Math.max(top, before + EXPANDED_HEIGHT) : top]
  }, [])
