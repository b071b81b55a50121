import { clearCategoryStyles, injectCategoryStyles } from '@/materials/marks/injectCategoryStyles'
import type { HighlightData } from '@/materials/records/HighlightData'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { getParagraphAt } from '@/reader/text/getParagraphAt'
import { getAnnotationClasses } from '@/reader/text/getAnnotationClasses'
import { type InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { OffsetPair } from '@/reader/text/stableOffsets'

type WithRange = { start: InTextLocator; end: InTextLocator } | { locator: InTextRangeLocator }

/** An annotation or a bookmark. */
export type MarkedMaterial = WithRange & { id: string; getHighlightData(): HighlightData }

export const getMaterialRange = (material: WithRange): InTextRangeLocator =>
  'locator' in material ? material.locator : new InTextRangeLocator(material.start, material.end)

/** Compares the values, because ids can contain characters that are not allowed in a selector. */
const findMarks = (container: ParentNode, attribute: string, id: string): Element[] =>
  [...container.querySelectorAll(`[${attribute}]`)].filter((mark) => mark.getAttribute(attribute) === id)

/** Returns the class of a material's marks. Replaces spaces in the id, because they would separate class names. */
const getIdClass = (prefix: string, id: string): string => `${prefix}-${id.replace(/\s+/g, '-')}`

/**
 * Wraps the text of a material in `<span>` elements. Marks of other materials on the same words stay.
 * @param shift The number of characters by which the marks are moved towards the start of the paragraph. The
 *   application always uses 0 at present.
 */
function highlightMaterialItem(
  material: MarkedMaterial,
  container: ParentNode,
  categoryClass: string,
  shift = 0,
): void {
  const { prefix, readerClass, idAttribute } = material.getHighlightData()
  const classNames = `${categoryClass} ${readerClass} ${getIdClass(prefix, material.id)}`
  // `ContentDecorator` adds the prefix "data-" again.
  const attributes = { [idAttribute.replace('data-', '')]: material.id }
  const { startLocator, endLocator } = getMaterialRange(material)
  const first = getParagraphAt(startLocator, container)
  const last = ContentDomUtils.getParagraphById(endLocator.paragraphId, container)
  // If the last paragraph is not in the page, only the first one is marked.
  const paragraphs = last ? ContentDomUtils.getParagraphElementsInRange(first, last) : [first]
  for (const paragraph of paragraphs) {
    const start = paragraph === first ? startLocator.logicalCharOffset - shift : 0
    const end = paragraph === last ? endLocator.logicalCharOffset - shift : Infinity
    const offsets: OffsetPair = [Math.max(0, start), Math.max(0, end)]
    ContentDecorator.decorateStableOffsets([offsets], paragraph, classNames, attributes)
  }
  if (!findMarks(container, idAttribute, material.id).length) throw new Error('Its text was not found')
}

/** Removes the `<span>` elements of a material, but not the text in them. */
function unhighlightMaterialItem(material: MarkedMaterial, container: ParentNode): void {
  const { idAttribute } = material.getHighlightData()
  ContentDecorator.undecorateElements(findMarks(container, idAttribute, material.id))
}

/** Adds and removes the marks of annotations and bookmarks in the text, and the CSS rules for these marks. */
export const MaterialHighlighter = {
  highlightMaterialItem,
  unhighlightMaterialItem,
  unhighlightByAnnClass: ContentDecorator.undecorateByClass,
  getAnnotationClasses,
  clearCategoryStyles,
  injectCategoryStyles,
}
