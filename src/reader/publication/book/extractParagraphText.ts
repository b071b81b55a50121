import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { createDetachedElement } from '@/reader/text/createDetachedElement'
import { extractContent, getTextNodes, isArtificialTextNode } from '@/reader/text/paragraphText'

/** The text of a loaded paragraph without the notes behind it. Offsets mean the same places in it as in the page. */
export function extractParagraphText({
  id,
  paragraph = '',
}: Pick<ParagraphItem, 'id' | 'paragraph'>): string {
  const markup = createDetachedElement(paragraph)
  const element = [...markup.children].find((child) => child.id === id) ?? markup
  getTextNodes(element)
    .filter(isArtificialTextNode)
    .forEach((node) => node.remove())
  return extractContent(element)
}
