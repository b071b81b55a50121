/** Adds paragraphs to the page like the reader. Their ids are "para_1", "para_2" and so on. */
export function showParagraphsForTest(paragraphs: string[], style = ''): HTMLElement {
  const items = paragraphs.map((markup, index) => {
    const classNames = `${index === 0 ? 'paragraph-first' : ''} ${index === paragraphs.length - 1 ? 'paragraph-last' : ''}`
    return `<p id="para_${index + 1}" class="${classNames.trim()}" data-before="0">${markup}</p>`
  })
  document.body.innerHTML = `<div class="nota-wrapper book-scroll-block scroll" style="${style}">${items.join('')}</div>`
  return document.body.firstElementChild as HTMLElement
}
