/** Shows paragraphs with the same elements and classes as the reader. The keys are the paragraph numbers. */
export function showSelectableTextForTest(paragraphs: Record<number, string>): HTMLElement {
  // Keys that are integers come in ascending order, so `{ 5: 'b', 3: 'a' }` shows paragraph 3
  // first. The texts are inserted as HTML, so they can contain markup.
  const items = Object.entries(paragraphs).map(
    ([number, text]) =>
      `<div class="item"><div class="item-wrapper">
        <p id="para_${number}" data-before="0" style="margin: 40px 0">${text}</p>
      </div></div>`,
  )
  // This replaces the whole body, including paragraphs from an earlier call.
  document.body.innerHTML = `<div class="scroll" style="width: 600px; font: 20px/30px monospace">
    <div class="book-scroll-class" style="position: relative; padding-top: 80px">${items.join('')}</div>
  </div>`
  return document.querySelector<HTMLElement>('.scroll')!
}

/** Returns the centre of the first occurrence of a word, as window coordinates. */
export function getWordCenter(paraNumber: number, word: string): { clientX: number; clientY: number } {
  const paragraph = document.getElementById(`para_${paraNumber}`)!
  const walker = document.createTreeWalker(paragraph, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  // Each text node is searched separately, so a word that is split by inline markup is not found.
  while (walker.nextNode()) {
    const { data } = walker.currentNode as Text
    const start = data.indexOf(word)
    if (start < 0) continue
    range.setStart(walker.currentNode, start)
    range.setEnd(walker.currentNode, start + word.length)
    const { left, top, width, height } = range.getBoundingClientRect()
    // A word that starts at 100 px and is 40 px wide gives a `clientX` of 120.
    return { clientX: left + width / 2, clientY: top + height / 2 }
  }
  throw new Error(`Paragraph ${paraNumber} does not contain "${word}"`)
}

/**
 * The parts are joined without a separator, so spaces appear only where the marked elements
 * contain them.
 */
export const getSelectedText = (): string =>
  [...document.querySelectorAll('.book-text-selection')].map(({ textContent }) => textContent).join('')
