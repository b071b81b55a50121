import { getLogger } from '@/core/logging/Logger'
import {
  getMaterialRange,
  type MarkedMaterial,
  MaterialHighlighter,
} from '@/materials/marks/MaterialHighlighter'

export interface Mark {
  material: MarkedMaterial
  categoryClass: string
}

const logger = getLogger('MaterialHighlighter')
const laidMarks = new WeakMap<Element, readonly Mark[]>()

const isSame = (one: Mark, other: Mark): boolean =>
  one.material.id === other.material.id &&
  one.categoryClass === other.categoryClass &&
  getMaterialRange(one.material).equals(getMaterialRange(other.material))

function overlap({ material: one }: Mark, { material: other }: Mark): boolean {
  const [range, otherRange] = [getMaterialRange(one), getMaterialRange(other)]
  return (
    range.endLocator.follows(otherRange.startLocator) && otherRange.endLocator.follows(range.startLocator)
  )
}

function lay(container: Element, { material, categoryClass }: Mark): void {
  try {
    MaterialHighlighter.highlightMaterialItem(material, container, categoryClass)
  } catch (error) {
    logger.warn(`The words of the material ${material.id} are not marked: ${error}`)
  }
}

/**
 * Brings the marks of a paragraph to those wanted, and touches nothing that is right already. A later mark lies
 * above those before it.
 */
export function updateParagraphMarks(paragraph: Element, wanted: readonly Mark[]): void {
  const container = paragraph.parentElement
  if (!container) return
  const laid = laidMarks.get(paragraph) ?? []
  laidMarks.set(paragraph, wanted)
  const takeAway = ({ material }: Mark): void =>
    MaterialHighlighter.unhighlightMaterialItem(material, container)
  laid.filter((mark) => !wanted.some((other) => isSame(mark, other))).forEach(takeAway)
  const changed: Mark[] = []
  for (const mark of wanted) {
    if (laid.some((other) => isSame(mark, other))) {
      if (!changed.some((other) => overlap(mark, other))) continue
      takeAway(mark)
    }
    lay(container, mark)
    changed.push(mark)
  }
}
