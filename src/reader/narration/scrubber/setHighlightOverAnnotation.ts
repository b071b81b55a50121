import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

/** This name is also used in `scrubber.css`. */
const HIGHLIGHT_NAME = 'spoken-word'
const ANNOTATION_OR_BOOKMARK = ContentDomUtils.getMarkSelector()

/**
 * Highlights the spoken word if it is in an annotation or a bookmark. The background of the annotation hides the normal
 * highlight, which is below the text. For all other words and for null, removes this second highlight.
 */
export function setHighlightOverAnnotation(word: Element | null): void {
  // Older browsers do not have `CSS.highlights`. There, the spoken word is not highlighted inside annotations.
  const { highlights } = CSS as { highlights?: HighlightRegistry }
  if (!word || (!word.closest(ANNOTATION_OR_BOOKMARK) && !word.querySelector(ANNOTATION_OR_BOOKMARK))) {
    highlights?.delete(HIGHLIGHT_NAME)
    return
  }
  const range = new Range()
  range.selectNodeContents(word)
  highlights?.set(HIGHLIGHT_NAME, new Highlight(range))
}
