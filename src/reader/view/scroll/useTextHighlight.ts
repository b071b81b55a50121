import { computed, type ComputedRef, onScopeDispose, type Ref, watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { TextHighlight } from '@/reader/publication/TextHighlight'
import { InTextLocator, InTextRangeLocator, ParagraphLocator } from '@/reader/text/LocatorModel'
import { ReaderScrollUtils } from '@/reader/text/ReaderScrollUtils'
import {
  highlightParagraphs,
  findHighlightedPassage,
  resetHighlightedParagraphs,
  type HighlightedPassage,
} from '@/reader/view/scroll/highlightParagraphs'

const logger = getLogger('BookScroll')

const getStart = (highlight: TextHighlight | null): ParagraphLocator | undefined => {
  const start = highlight?.selection?.start
  return start instanceof ParagraphLocator ? start : undefined
}

/** Marks what the reader was opened for in every paragraph that is drawn, as long as the highlight is open. */
export function useTextHighlight(
  wrapper: Readonly<Ref<HTMLElement | null>>,
  /** Another passage of the paragraph that was marked before. */
  onNextPassage: (passage: string) => void,
): void {
  const store = useAppStore()
  const highlight: ComputedRef<TextHighlight | null> = computed(() => {
    const given = store.getters['OpenParameterStore/getTextHighlight']
    return given instanceof TextHighlight ? given : null
  })

  /** Looked up with the first paragraph, null when it is not in the book. */
  let passage: HighlightedPassage | null | undefined

  function draw(): void {
    const [text, open] = [wrapper.value, highlight.value]
    if (!text || !open || open.isEmpty) return
    const getPassage = (): HighlightedPassage | undefined => {
      if (passage === undefined) passage = findHighlightedPassage(text, open, store) ?? null
      return passage ?? undefined
    }
    try {
      highlightParagraphs(text, open, getPassage)
    } catch (error) {
      logger.warn(`Get error with highlight: ${error}`)
    }
  }

  const drawnText = new MutationObserver(draw)
  onScopeDispose(() => drawnText.disconnect())

  function follow(): void {
    drawnText.disconnect()
    if (!wrapper.value || !highlight.value || highlight.value.isEmpty) return
    draw()
    drawnText.observe(wrapper.value, { childList: true, subtree: true })
  }

  watch(
    highlight,
    (next, previous) => {
      passage = undefined
      if (wrapper.value) {
        ReaderScrollUtils.undecorateSearchResults(wrapper.value)
        resetHighlightedParagraphs(wrapper.value)
      }
      follow()
      if (!next || next.isEmpty) return
      const [start, end] = [getStart(next), next.selection?.end]
      const isSameParagraph = next !== previous && start?.paragraphId === getStart(previous)?.paragraphId
      if (start instanceof InTextLocator && end instanceof InTextLocator && isSameParagraph) {
        onNextPassage(new InTextRangeLocator(start, end).serialize())
      }
    },
    { deep: true },
  )
  watch(wrapper, follow, { flush: 'post' })
}
