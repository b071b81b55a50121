/** Attribute of elements whose text is not part of the book, such as footnote marks. */
const META_ATTRIBUTE = 'data-meta'

/** Returns whether a text node is empty, or contains only the line break and indent between two tags. */
export const isArtificialTextNode = ({ data }: Text): boolean => /^(\n\s+)?$/.test(data)

const isText = (node: Node): node is Text => node.nodeType === Node.TEXT_NODE
const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE

/** The book contains an empty element of this class for each double space. */
const isDoubleSpace = (element: Element): boolean =>
  element.localName === 'span' && element.classList.contains('dSpc')

function getNodeText(node: Node): string {
  if (isText(node)) return node.data
  if (!isElement(node)) return ''
  if (node.hasAttribute(META_ATTRIBUTE) || isDoubleSpace(node)) return ' '
  return node.localName === 'br' || node.localName === 'hr' ? '\n' : extractContent(node)
}

/** Returns the text of a paragraph. All offsets refer to this text. */
export function extractContent(paragraph: Element): string {
  let text = ''
  for (let node = paragraph.firstChild; node; node = node.nextSibling) text += getNodeText(node)
  return text
}

function collectTextNodes(parent: Element, nodes: Text[]): Text[] {
  for (let node = parent.firstChild; node; node = node.nextSibling) {
    if (isText(node)) nodes.push(node)
    else if (isElement(node) && !node.hasAttribute(META_ATTRIBUTE)) collectTextNodes(node, nodes)
  }
  return nodes
}

/** Returns the paragraph's text nodes, except those that are not part of the book, such as footnote marks. */
export const getTextNodes = (paragraph: Element): Text[] => collectTextNodes(paragraph, [])

/**
 * Returns the text nodes that belong to the book and are not artificial. Functions that put spans around text use only
 * these, so that no span is created for a line break between two tags.
 */
export const getNonArtificialTextNodes = (paragraph: Element): Text[] =>
  getTextNodes(paragraph).filter((node) => !isArtificialTextNode(node))
