import { computed, type ComputedRef, type Ref, watch } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { TextHighlight } from '@/reader/publication/TextHighlight'
import { InTextLocator, InTextRangeLocator, ParagraphLocator } from '@/reader/text/LocatorModel'
import { ReaderScrollUtils } from '@/reader/text/ReaderScrollUtils'
import { drawSearchHighlight } from '@/reader/view/scroll/drawSearchHighlight'

interface Handlers {
  /** Another passage of the paragraph that was marked before. */
  onNextPassage: (passage: string) => void
  onError: (error: unknown) => void
}

const getStart = (highlight: TextHighlight | null): ParagraphLocator | undefined => {
  const start = highlight?.selection?.start
  return start instanceof ParagraphLocator ? start : undefined
}

/** Marks what the reader was opened for; gives the function to call when the text stands still. */
export function useSearchHighlight(wrapper: Ref<HTMLElement | null>, handlers: Handlers): () => void {
  const store = useAppStore()
  const highlight: ComputedRef<TextHighlight | null> = computed(() => {
    const given = store.getters['OpenParameterStore/getTextHighlight']
    return given instanceof TextHighlight ? given : null
  })
  let isDue = true

  watch(
    highlight,
    (next, previous) => {
      if (!next) return
      if (next.isEmpty) {
        if (wrapper.value) ReaderScrollUtils.undecorateSearchResults(wrapper.value)
        return
      }
      isDue = true
      const [start, end] = [getStart(next), next.selection?.end]
      const isSameParagraph = next !== previous && start?.paragraphId === getStart(previous)?.paragraphId
      if (start instanceof InTextLocator && end instanceof InTextLocator && isSameParagraph) {
        handlers.onNextPassage(new InTextRangeLocator(start, end).serialize())
      }
    },
    { deep: true },
  )

  return () => {
    if (!isDue || !highlight.value || highlight.value.isEmpty || !wrapper.value) return
    isDue = false
    try {
      drawSearchHighlight(wrapper.value, highlight.value, store, handlers.onError)
    } catch (error) {
      handlers.onError(error)
    }
  }
}
