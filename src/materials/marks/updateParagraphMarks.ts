import { getLogger } from '@/core/logging/Logger'
import { getMaterialRange } from '@/materials/marks/getMaterialRange'
import { type MarkedMaterial, MaterialHighlighter } from '@/materials/marks/MaterialHighlighter'

/** The colour or underline of a material in the text of a paragraph. Each material has only one. */
export interface Mark {
  material: MarkedMaterial
  /** The CSS class with the colour or underline. */
  categoryClass: string
}

const logger = getLogger('MaterialHighlighter')
/**
 * The marks that `updateParagraphMarks` has added to each paragraph. Also contains those whose text was not found: it
 * can only appear in a new paragraph element, to which all marks are added again.
 */
const marksByParagraph = new WeakMap<Element, readonly Mark[]>()

const isSameMark = (one: Mark, other: Mark): boolean =>
  one.material.id === other.material.id &&
  one.categoryClass === other.categoryClass &&
  getMaterialRange(one.material).equals(getMaterialRange(other.material))

function isOverlapping({ material: one }: Mark, { material: other }: Mark): boolean {
  const [range, otherRange] = [getMaterialRange(one), getMaterialRange(other)]
  return (
    range.endLocator.follows(otherRange.startLocator) && otherRange.endLocator.follows(range.startLocator)
  )
}

function addMark(container: Element, { material, categoryClass }: Mark): void {
  try {
    MaterialHighlighter.highlightMaterialItem(material, container, categoryClass)
  } catch (error) {
    logger.warn(`The material ${material.id} could not be marked in the text: ${error}`)
  }
}

/**
 * Adds and removes marks so that the paragraph shows exactly `marks`. Where they overlap, later marks cover earlier
 * ones. Existing marks stay in the page if possible. Their order stays correct, because `listParagraphMarks`
 * sorts them by length, and a mark with another length counts as a new one.
 */
export function updateParagraphMarks(paragraph: Element, marks: readonly Mark[]): void {
  // `MaterialHighlighter` searches for the paragraph in this element.
  const container = paragraph.parentElement
  if (!container) return
  const oldMarks = marksByParagraph.get(paragraph) ?? []
  marksByParagraph.set(paragraph, marks)
  const removeMark = ({ material }: Mark): void =>
    MaterialHighlighter.unhighlightMaterialItem(material, container)
  oldMarks.filter((old) => !marks.some((mark) => isSameMark(old, mark))).forEach(removeMark)
  const added: Mark[] = []
  for (const mark of marks) {
    const isExisting = oldMarks.some((old) => isSameMark(mark, old))
    // An existing mark can stay, unless a mark that was just added covers it. It is then added again, above that mark.
    const canStay = isExisting && !added.some((other) => isOverlapping(mark, other))
    if (canStay) continue
    if (isExisting) removeMark(mark)
    addMark(container, mark)
    added.push(mark)
  }
}
