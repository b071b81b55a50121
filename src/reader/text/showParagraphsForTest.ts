/** Puts paragraphs into the page as the reader does. They are numbered from 1. */
export function showParagraphsForTest(paragraphs: string[], style = ''): HTMLElement {
  const items = paragraphs.map((markup, index) => {
    const place = `${index === 0 ? 'paragraph-first' : ''} ${index === paragraphs.length - 1 ? 'paragraph-last' : ''}`
    return `<p id="para_${index + 1}" class="${place.trim()}" data-before="0">${markup}</p>`
  })
  document.body.innerHTML = `<div class="nota-wrapper book-scroll-block scroll" style="${style}">${items.join('')}</div>`
  return document.body.firstElementChild as HTMLElement
}
