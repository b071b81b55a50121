import { debounce } from 'es-toolkit'
import { onBeforeUnmount, type Ref } from 'vue'
import { useAppStore } from '@/core/readerStore'
import type { AnnotationSidebarEvent, InfoPopupRequest } from '@/reader/parts/ReaderParts'
import { TextHighlight } from '@/reader/publication/TextHighlight'
import { openAnnotationInfo } from '@/reader/selection/openAnnotationInfo'

const INFO_DELAY = 200

/** Answers what the margins beside the paragraphs tell of presses on marked text. */
export function useAnnotationMargin(
  root: Readonly<Ref<HTMLElement | null>>,
  isMenuOpen: () => boolean,
  reportError: (type: string, data: unknown) => void,
) {
  const store = useAppStore()

  const openInfoPopup = debounce((request: InfoPopupRequest): void => {
    const highlight = store.getters['OpenParameterStore/getTextHighlight']
    const isLinked = highlight instanceof TextHighlight && !highlight.isEmpty
    if (!isLinked && !isMenuOpen() && root.value) void openAnnotationInfo(store, root.value, request)
  }, INFO_DELAY)
  onBeforeUnmount(openInfoPopup.cancel)

  return ({ type, data }: AnnotationSidebarEvent): void => {
    if (type === 'openInfoPopup') openInfoPopup(data)
    else reportError(type, data)
  }
}
