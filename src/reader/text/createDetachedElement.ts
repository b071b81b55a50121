/** An element outside the page: its pictures do not load and nothing in it runs. */
export function createDetachedElement(markup: string): HTMLElement {
  const { ownerDocument } = document.createElement('template').content
  const element = ownerDocument.createElement('div')
  element.innerHTML = markup
  return element
}
