import { kebabCase } from 'es-toolkit'
import type { StyleRules } from '@/materials/marks/categoryStyles'
import { getMaterialRange, type MaterialPosition } from '@/materials/marks/getMaterialRange'
import type { StyleNamespace } from '@/materials/marks/StyleNamespaces'
import type { HighlightData } from '@/materials/records/HighlightData'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { getAnnotationClasses } from '@/reader/text/getAnnotationClasses'
import { getParagraphAt } from '@/reader/text/getParagraphAt'
import { InTextLocator } from '@/reader/text/LocatorModel'

/** An annotation or a bookmark. */
export type MarkedMaterial = MaterialPosition & { id: string; getHighlightData(): HighlightData }

/** Identifies the `<style>` element of a namespace. */
interface StyleTarget {
  styleContainer: Element
  NS: StyleNamespace
}

/** Adds and removes the marks of annotations and bookmarks in the text, and the CSS rules for these marks. */
export const MaterialHighlighter = {
  /**
   * Wraps the text of a material in `<span>` elements. Marks of other materials on the same words stay. `shift` is a
   * number of characters by which the marks move towards the start of their paragraphs.
   */
  highlightMaterialItem(
    material: MarkedMaterial,
    container: ParentNode,
    categoryClass: string,
    shift = 0,
  ): void {
    const { prefix, readerClass, idAttribute } = material.getHighlightData()
    // Spaces would separate class names.
    const idClass = `${prefix}-${material.id.replace(/\s+/g, '-')}`
    const { startLocator, endLocator } = getMaterialRange(material)
    const marks = wrapText(
      moveToStart(startLocator, shift),
      moveToStart(endLocator, shift),
      container,
      `${categoryClass} ${readerClass} ${idClass}`,
    )
    if (!marks.length) throw new Error('Its text was not found')
    marks.forEach((mark) => mark.setAttribute(idAttribute, material.id))
  },

  /** Removes the `<span>` elements of a material, but not the text in them. */
  unhighlightMaterialItem(material: MarkedMaterial, container: ParentNode): void {
    const { idAttribute } = material.getHighlightData()
    // Compares the values, because ids can contain characters that are not allowed in a selector.
    const marks = [...container.querySelectorAll(`[${idAttribute}]`)].filter(
      (mark) => mark.getAttribute(idAttribute) === material.id,
    )
    ContentDecorator.undecorateElements(marks)
  },

  /** Adds rules to those that the namespace already has. */
  injectCategoryStyles({
    styles,
    ...target
  }: StyleTarget & { styles: StyleRules | Record<string, string> }): void {
    const element = findStyleElement(target) ?? createStyleElement(target)
    const rules = Object.entries(styles).map(
      ([selector, declarations]) => `${selector} {${formatDeclarations(declarations)}}`,
    )
    element.append(` ${rules.join('\n')}`)
  },

  /** Removes all rules of a namespace. */
  clearCategoryStyles(target: StyleTarget): void {
    findStyleElement(target)?.replaceChildren()
  },

  // These two have no caller at present.
  unhighlightByAnnClass: ContentDecorator.undecorateByClass,
  getAnnotationClasses,
}

const moveToStart = ({ paragraphId, logicalCharOffset }: InTextLocator, shift: number): InTextLocator =>
  new InTextLocator(paragraphId, Math.max(0, logicalCharOffset - shift))

/** Wraps the text between two positions, which can be in different paragraphs. Returns the new elements. */
function wrapText(
  start: InTextLocator,
  end: InTextLocator,
  container: ParentNode,
  classNames: string,
): HTMLElement[] {
  const first = getParagraphAt(start, container)
  const last = ContentDomUtils.getParagraphById(end.paragraphId, container)
  // If the last paragraph is not in the page, only the text in the first one is wrapped.
  const paragraphs = last ? ContentDomUtils.getParagraphElementsInRange(first, last) : [first]
  return paragraphs.flatMap((paragraph) => {
    const startOffset = paragraph === first ? start.logicalCharOffset : 0
    const endOffset = paragraph === last ? end.logicalCharOffset : Infinity
    return ContentDecorator.decorateStableOffsets([[startOffset, endOffset]], paragraph, classNames)
  })
}

const findStyleElement = ({ styleContainer, NS }: StyleTarget): HTMLStyleElement | null =>
  styleContainer.querySelector<HTMLStyleElement>(`style[data-id="${NS}"]`)

function createStyleElement({ styleContainer, NS }: StyleTarget): HTMLStyleElement {
  const element = document.createElement('style')
  element.type = 'text/css'
  element.dataset.id = NS
  styleContainer.append(element)
  return element
}

const formatDeclarations = (declarations: string | Record<string, string>): string =>
  typeof declarations === 'string'
    ? declarations
    : Object.entries(declarations)
        .map(([name, value]) => `${kebabCase(name)}: ${value};`)
        .join('')
