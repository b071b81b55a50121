import { computed, type ComputedRef, onScopeDispose, type Ref, watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { TextHighlight } from '@/reader/publication/TextHighlight'
import { InTextLocator, InTextRangeLocator, ParagraphLocator } from '@/reader/text/LocatorModel'
import { ReaderScrollUtils } from '@/reader/text/ReaderScrollUtils'
import {
  findHighlightedPassage,
  type HighlightedPassage,
  highlightParagraphs,
  resetHighlightedParagraphs,
} from '@/reader/view/scroll/highlightParagraphs'

const logger = getLogger('BookScroll')

const getStartParagraph = (highlight: TextHighlight | null): ParagraphLocator | undefined => {
  const start = highlight?.selection?.start
  return start instanceof ParagraphLocator ? start : undefined
}

/**
 * Returns the passage of a new highlight as a serialized range. Returns undefined if it begins in another paragraph
 * than the previous one.
 */
function serializeIfInSameParagraph(
  next: TextHighlight | null,
  previous: TextHighlight | null,
): string | undefined {
  if (!next || next.isEmpty || next === previous) return undefined
  const start = getStartParagraph(next)
  const end = next.selection?.end
  if (start?.paragraphId !== getStartParagraph(previous)?.paragraphId) return undefined
  return start instanceof InTextLocator && end instanceof InTextLocator
    ? new InTextRangeLocator(start, end).serialize()
    : undefined
}

/**
 * Highlights the passage and the search words of the open parameters, also in paragraphs that are rendered later. Stops
 * when the highlight is cleared.
 */
export function useTextHighlight(
  wrapper: Readonly<Ref<HTMLElement | null>>,
  /**
   * Called with the new passage, a serialized range, if it begins in the same paragraph as the previous one. The caller
   * must then move the text to it, because the paragraph of the open parameters has not changed.
   */
  onNextPassage: (passage: string) => void,
): void {
  const store = useAppStore()
  const highlight: ComputedRef<TextHighlight | null> = computed(() => {
    const openedHighlight = store.getters['OpenParameterStore/getTextHighlight']
    return openedHighlight instanceof TextHighlight ? openedHighlight : null
  })

  /**
   * Undefined until the first paragraph is highlighted. Null if there is no passage, or the book does not contain it.
   */
  let passage: HighlightedPassage | null | undefined

  function highlightText(): void {
    const text = wrapper.value
    const currentHighlight = highlight.value
    if (!text || !currentHighlight || currentHighlight.isEmpty) return
    const getPassage = (): HighlightedPassage | undefined => {
      if (passage === undefined) passage = findHighlightedPassage(text, currentHighlight, store) ?? null
      return passage ?? undefined
    }
    try {
      highlightParagraphs(text, currentHighlight, getPassage)
    } catch (error) {
      logger.warn(`Get error with highlight: ${error}`)
    }
  }

  const textObserver = new MutationObserver(highlightText)
  onScopeDispose(() => textObserver.disconnect())

  function highlightAndObserveText(): void {
    textObserver.disconnect()
    if (!wrapper.value || !highlight.value || highlight.value.isEmpty) return
    highlightText()
    textObserver.observe(wrapper.value, { childList: true, subtree: true })
  }

  watch(
    highlight,
    (next, previous) => {
      passage = undefined
      if (wrapper.value) {
        ReaderScrollUtils.undecorateSearchResults(wrapper.value)
        resetHighlightedParagraphs(wrapper.value)
      }
      highlightAndObserveText()
      const nextPassage = serializeIfInSameParagraph(next, previous)
      if (nextPassage) onNextPassage(nextPassage)
    },
    // `clearHighlight` changes the highlight without replacing it.
    { deep: true },
  )
  watch(wrapper, highlightAndObserveText, { flush: 'post' })
}
