import { kebabCase } from 'es-toolkit'
import type { StyleRules } from '@/materials/marks/categoryStyles'
import type { HighlightData } from '@/materials/records/HighlightData'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { getParagraphAt } from '@/reader/text/getParagraphAt'
import { getAnnotationClasses } from '@/reader/text/getAnnotationClasses'
import { type InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { OffsetPair } from '@/reader/text/stableOffsets'

type Range = { start: InTextLocator; end: InTextLocator } | { locator: InTextRangeLocator }

export type MarkedMaterial = Range & { id: string; getHighlightData(): HighlightData }

export const StyleNamespaces = { ANNOTATIONS: 'nota', BOOKMARKS: 'bookmark' } as const
export type StyleNamespace = (typeof StyleNamespaces)[keyof typeof StyleNamespaces]

interface StylePlace {
  styleContainer: Element
  NS: StyleNamespace
}

export const getMaterialRange = (material: Range): InTextRangeLocator =>
  'locator' in material ? material.locator : new InTextRangeLocator(material.start, material.end)

const findMarks = (container: ParentNode, attribute: string, id: string): Element[] =>
  [...container.querySelectorAll(`[${attribute}]`)].filter((mark) => mark.getAttribute(attribute) === id)

/** Ids come from documents: one with a blank in it would be several classes. */
const getIdClass = (prefix: string, id: string): string => `${prefix}-${id.replace(/\s+/g, '-')}`

/** Lays spans around the text of a material. Others that cover the same words stay as they are. */
function highlightMaterialItem(
  material: MarkedMaterial,
  container: ParentNode,
  categoryClass: string,
  shift = 0,
): void {
  const { prefix, readerClass, idAttribute } = material.getHighlightData()
  const classNames = `${categoryClass} ${readerClass} ${getIdClass(prefix, material.id)}`
  const attributes = { [idAttribute.replace('data-', '')]: material.id }
  const { startLocator, endLocator } = getMaterialRange(material)
  const first = getParagraphAt(startLocator, container)
  const last = ContentDomUtils.getParagraphById(endLocator.paragraphId, container)
  const isInOne = !last || first === last
  for (const paragraph of isInOne ? [first] : ContentDomUtils.getParagraphElementsInRange(first, last)) {
    const start = paragraph === first ? startLocator.logicalCharOffset - shift : 0
    const end = paragraph === last ? endLocator.logicalCharOffset - shift : Infinity
    const offsets: OffsetPair = [Math.max(0, start), Math.max(0, end)]
    ContentDecorator.decorateStableOffsets([offsets], paragraph, classNames, attributes)
  }
  if (!findMarks(container, idAttribute, material.id).length) throw new Error('Its words are no longer there')
}

function unhighlightMaterialItem(material: MarkedMaterial, container: ParentNode): void {
  const { idAttribute } = material.getHighlightData()
  ContentDecorator.undecorateElements(findMarks(container, idAttribute, material.id))
}

const findStyleElement = ({ styleContainer, NS }: StylePlace): HTMLStyleElement | null =>
  styleContainer.querySelector<HTMLStyleElement>(`style[data-id="${NS}"]`)

function createStyleElement({ styleContainer, NS }: StylePlace): HTMLStyleElement {
  const element = document.createElement('style')
  element.type = 'text/css'
  element.dataset.id = NS
  styleContainer.append(element)
  return element
}

const writeDeclarations = (declarations: string | Record<string, string>): string =>
  typeof declarations === 'string'
    ? declarations
    : Object.entries(declarations)
        .map(([name, value]) => `${kebabCase(name)}: ${value};`)
        .join('')

/** The marks of materials in the text, and the rules by which they are drawn. */
export const MaterialHighlighter = {
  highlightMaterialItem,
  unhighlightMaterialItem,
  unhighlightByAnnClass: ContentDecorator.undecorateByClass,
  getAnnotationClasses,
  clearCategoryStyles(place: StylePlace): void {
    findStyleElement(place)?.replaceChildren()
  },
  injectCategoryStyles({
    styles,
    ...place
  }: StylePlace & { styles: StyleRules | Record<string, string> }): void {
    const element = findStyleElement(place) ?? createStyleElement(place)
    const rules = Object.entries(styles).map(
      ([selector, declarations]) => `${selector} {${writeDeclarations(declarations)}}`,
    )
    element.append(` ${rules.join('\n')}`)
  },
}
