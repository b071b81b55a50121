interface Chapter {
  id: string
  text: string
}

const getNumber = ({ id }: Chapter): number => Number(/\d+/.exec(id)?.[0] ?? 0)

/** The last chapter that begins with the paragraph or before it; -1 before the first one. */
export const findChapterIndex = (chapters: readonly Chapter[], paragraph: number): number =>
  chapters.findLastIndex((chapter) => getNumber(chapter) <= paragraph)

/** Before the first chapter it is the one that stands before the middle of the screen, if any. */
export function findChapterTitle(
  chapters: readonly Chapter[],
  firstParagraph: number,
  middleParagraph: number,
): string {
  const index = findChapterIndex(chapters, firstParagraph)
  const next = chapters.findIndex((chapter) => getNumber(chapter) >= middleParagraph)
  return chapters[index < 0 ? next - 1 : index]?.text ?? ''
}
