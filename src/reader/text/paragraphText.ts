const META = 'data-meta'

/** Line breaks and indents between the tags of the book's markup. */
export const isArtificialTextNode = ({ data }: Text): boolean => /^(\n\s+)?$/.test(data)

const isText = (node: Node): node is Text => node.nodeType === Node.TEXT_NODE
const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE

function textOf(node: Node): string {
  if (isText(node)) return node.data
  if (!isElement(node)) return ''
  if (node.hasAttribute(META) || (node.localName === 'span' && node.classList.contains('dSpc'))) return ' '
  return node.localName === 'br' || node.localName === 'hr' ? '\n' : extractContent(node)
}

/** The text to which all offsets in a paragraph refer. */
export function extractContent(paragraph: Element): string {
  let text = ''
  for (let node = paragraph.firstChild; node; node = node.nextSibling) text += textOf(node)
  return text
}

function collectTextNodes(parent: Element, nodes: Text[]): Text[] {
  for (let node = parent.firstChild; node; node = node.nextSibling) {
    if (isText(node)) nodes.push(node)
    else if (isElement(node) && !node.hasAttribute(META)) collectTextNodes(node, nodes)
  }
  return nodes
}

/** The paragraph's text nodes outside its meta elements. */
export const getTextNodes = (paragraph: Element): Text[] => collectTextNodes(paragraph, [])

/** The text nodes that hold the paragraph's extracted text. */
export const getCountedTextNodes = (paragraph: Element): Text[] =>
  getTextNodes(paragraph).filter((node) => !isArtificialTextNode(node))
