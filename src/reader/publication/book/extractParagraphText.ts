import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { createDetachedElement } from '@/reader/text/createDetachedElement'
import { extractContent, getTextNodes, isArtificialTextNode } from '@/reader/text/paragraphText'

/**
 * Returns the text of a loaded paragraph, without notes that follow it in the markup. Offsets in this text are the same
 * as in the rendered paragraph.
 */
export function extractParagraphText({
  id,
  paragraph = '',
}: Pick<ParagraphItem, 'id' | 'paragraph'>): string {
  const markup = createDetachedElement(paragraph)
  const element = [...markup.children].find((child) => child.id === id) ?? markup
  // Line breaks between tags would otherwise appear in the text.
  getTextNodes(element)
    .filter(isArtificialTextNode)
    .forEach((node) => node.remove())
  return extractContent(element)
}
