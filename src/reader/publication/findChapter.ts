interface Chapter {
  /** The id of its first paragraph. */
  id: string
  text: string
}

const getFirstParagraphNumber = ({ id }: Chapter): number => Number(/\d+/.exec(id)?.[0] ?? 0)

/** Returns the index of the chapter that contains the paragraph, or -1 if the paragraph is before the first chapter. */
export const findChapterIndex = (chapters: readonly Chapter[], paragraph: number): number =>
  chapters.findLastIndex((chapter) => getFirstParagraphNumber(chapter) <= paragraph)

/**
 * Returns the title of the chapter that contains the first visible paragraph. If that paragraph is before the first
 * chapter, returns the title of the last chapter that starts above the middle of the screen, but only if another
 * chapter follows it.
 */
export function findChapterTitle(
  chapters: readonly Chapter[],
  firstParagraph: number,
  middleParagraph: number,
): string {
  const index = findChapterIndex(chapters, firstParagraph)
  if (index >= 0) return chapters[index]?.text ?? ''
  const nextIndex = chapters.findIndex((chapter) => getFirstParagraphNumber(chapter) >= middleParagraph)
  return chapters[nextIndex - 1]?.text ?? ''
}
