/** Returns the elements that mark the annotation in the text. */
export const findMarks = (container: ParentNode, id: string): HTMLElement[] =>
  [...container.querySelectorAll<HTMLElement>('[data-annotation-id]')].filter(
    (mark) => mark.dataset.annotationId === id,
  )

/**
 * Returns the top of the marked text in px. The large initial of a chapter is higher than the line, so it counts only
 * if nothing else is marked.
 */
export function measureTop(marks: HTMLElement[]): number | undefined {
  const mark = marks[0]?.closest('[dropcap-dummy]') ? (marks[1] ?? marks[0]) : marks[0]
  if (!mark) return undefined
  const parent = mark.offsetParent
  return Math.max(mark.offsetTop, parent instanceof HTMLElement ? parent.offsetTop : 0)
}
