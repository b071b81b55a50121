const MARKS = '.book-content-wrapper a[epub\\:type="noteref"]'

type Display = 'block' | 'none'

/** Shows or hides the note of a mark in the text; without a display it takes the other one. */
export function toggleFootnote(mark: Element, container: ParentNode, display?: Display): void {
  if (!mark.closest('.book-content-wrapper') || mark.localName !== 'a') return
  const id = mark.getAttribute('href')?.replace(/^#/, '')
  const note = id ? container.querySelector<HTMLElement>(`#${CSS.escape(id)}`) : null
  if (!note) return
  note.style.display = display ?? (getComputedStyle(note).display === 'none' ? 'block' : 'none')
  const isShown = note.style.display === 'block'
  if (isShown) mark.setAttribute('data-is-expand', 'true')
  else mark.removeAttribute('data-is-expand')
  mark.ariaExpanded = String(isShown)
}

/** The number of a mark is drawn by the sheet alone; a screen reader hears it, and what it leads to. */
export function labelFootnoteLinks(container: ParentNode): void {
  for (const mark of container.querySelectorAll(MARKS)) {
    mark.role = 'doc-noteref'
    mark.ariaLabel = mark.getAttribute('data-fnid')
  }
}

/** Opens all notes, or closes those that are open. */
export function setAllFootnotesShown(container: ParentNode, isShown: boolean): void {
  for (const mark of container.querySelectorAll(MARKS)) {
    if (mark.hasAttribute('data-is-expand') !== isShown) {
      toggleFootnote(mark, container, isShown ? 'block' : 'none')
    }
  }
}
