import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

const NAME = 'spoken-word'
const MARKS = ContentDomUtils.getMarkSelector()

/** A reader's mark hides the highlighter, which lies below the text; there the word itself is lit. */
export function lightMarkedWord(word: Element | null): void {
  // Older browsers lack this; the line's highlighter stays beside the mark.
  const { highlights } = CSS as { highlights?: HighlightRegistry }
  if (!word || (!word.closest(MARKS) && !word.querySelector(MARKS))) {
    highlights?.delete(NAME)
    return
  }
  const range = new Range()
  range.selectNodeContents(word)
  highlights?.set(NAME, new Highlight(range))
}
