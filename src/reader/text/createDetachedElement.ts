/** Creates an element in an inactive document, where images do not load and scripts do not run. */
export function createDetachedElement(markup: string): HTMLElement {
  const { ownerDocument } = document.createElement('template').content
  const element = ownerDocument.createElement('div')
  element.innerHTML = markup
  return element
}
