import { debounce } from 'es-toolkit'
import { onBeforeUnmount, type Ref } from 'vue'
import { useAppStore } from '@/core/readerStore'
import type { AnnotationSidebarEvent, InfoPopupRequest } from '@/reader/parts/ReaderParts'
import { TextHighlight } from '@/reader/publication/TextHighlight'
import { openAnnotationInfo } from '@/reader/selection/openAnnotationInfo'

/** In ms. */
const INFO_POPUP_DELAY = 200

/**
 * Returns a handler for the events of the margin. After a click on annotated text, it opens the popup with the
 * annotations.
 */
export function useAnnotationMargin(
  root: Readonly<Ref<HTMLElement | null>>,
  isMenuOpen: () => boolean,
  reportError: (type: string, data: unknown) => void,
) {
  const store = useAppStore()

  const openInfoPopupLater = debounce((request: InfoPopupRequest): void => {
    const highlight = store.getters['OpenParameterStore/getTextHighlight']
    // The popup does not open while the reader highlights text because of a link or a search.
    const hasHighlight = highlight instanceof TextHighlight && !highlight.isEmpty
    if (!hasHighlight && !isMenuOpen() && root.value) void openAnnotationInfo(store, root.value, request)
  }, INFO_POPUP_DELAY)
  onBeforeUnmount(openInfoPopupLater.cancel)

  return ({ type, data }: AnnotationSidebarEvent): void => {
    if (type === 'openInfoPopup') openInfoPopupLater(data)
    else reportError(type, data)
  }
}
