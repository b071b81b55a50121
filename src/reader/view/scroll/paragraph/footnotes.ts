const FOOTNOTE_LINKS = '.book-content-wrapper a[epub\\:type="noteref"]'

type Display = 'block' | 'none'

/**
 * Shows or hides the footnote to which a link in the text belongs. Without `display`, hides a visible footnote and
 * shows a hidden one.
 */
export function toggleFootnote(link: Element, container: ParentNode, display?: Display): void {
  if (!link.closest('.book-content-wrapper') || link.localName !== 'a') return
  const id = link.getAttribute('href')?.replace(/^#/, '')
  const footnote = id ? container.querySelector<HTMLElement>(`#${CSS.escape(id)}`) : null
  if (!footnote) return
  footnote.style.display = display ?? (getComputedStyle(footnote).display === 'none' ? 'block' : 'none')
  const isShown = footnote.style.display === 'block'
  if (isShown) link.setAttribute('data-is-expand', 'true')
  else link.removeAttribute('data-is-expand')
  link.ariaExpanded = String(isShown)
}

/** Labels the footnote links for screen readers, which cannot read the numbers that CSS generates for these links. */
export function labelFootnoteLinks(container: ParentNode): void {
  for (const link of container.querySelectorAll(FOOTNOTE_LINKS)) {
    link.role = 'doc-noteref'
    link.ariaLabel = link.getAttribute('data-fnid')
  }
}

/** Shows or hides all footnotes of the container. */
export function setAllFootnotesShown(container: ParentNode, isShown: boolean): void {
  for (const link of container.querySelectorAll(FOOTNOTE_LINKS)) {
    if (link.hasAttribute('data-is-expand') !== isShown) {
      toggleFootnote(link, container, isShown ? 'block' : 'none')
    }
  }
}
