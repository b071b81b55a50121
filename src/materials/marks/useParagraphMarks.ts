import { onBeforeUnmount, onMounted, watch, type Ref } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { listParagraphMarks, type ParagraphIds } from '@/materials/marks/listParagraphMarks'
import { cancelRender, renderNowOrSchedule, scheduleRender } from '@/materials/marks/scheduleRender'
import { updateParagraphMarks } from '@/materials/marks/updateParagraphMarks'
import { watchMaterials } from '@/materials/marks/watchMaterials'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

/**
 * Returns the paragraph next to an element of the margin, or null if the paragraph is not rendered yet. Books use the
 * attribute `data-ww` for paragraphs with text.
 */
export const findParagraphNextTo = (element: Element | null): Element | null =>
  element?.parentElement?.querySelector('[data-ww]') ?? null

/**
 * Marks the annotations and bookmarks in the paragraph next to a margin column. Updates the marks when the materials,
 * the book or the text change, and then calls `onUpdate`.
 */
export function useParagraphMarks(
  column: Readonly<Ref<HTMLElement | null>>,
  getBookId: () => string,
  onUpdate: (ids: ParagraphIds) => void,
  onError: (error: unknown) => void,
): void {
  const store = useAppStore()
  /** The paragraph that was marked last. Undefined until it is rendered. */
  let ids: ParagraphIds | undefined
  let stopWatching: (() => void) | undefined

  function updateMarks(): void {
    const paragraph = findParagraphNextTo(column.value)
    if (!paragraph) return
    const blockId = ContentDomUtils.getBlockIdFromPara(paragraph) || paragraph.id
    ids = { bookId: getBookId(), blockId, paraId: paragraph.id }
    try {
      updateParagraphMarks(paragraph, listParagraphMarks(store, ids))
      onUpdate(ids)
    } catch (error) {
      onError(error)
    }
  }

  // When the text changes, a new paragraph element without marks replaces the old one.
  const observer = new MutationObserver(() => scheduleRender(updateMarks))

  onMounted(() => {
    const item = column.value?.parentElement
    if (item) observer.observe(item, { childList: true })
    stopWatching = watchMaterials(store, (changedBlockId) => {
      const isOtherParagraph = changedBlockId && ids && ![ids.blockId, ids.paraId].includes(changedBlockId)
      if (!isOtherParagraph) scheduleRender(updateMarks)
    })
    renderNowOrSchedule(updateMarks)
  })
  watch(getBookId, () => scheduleRender(updateMarks))
  onBeforeUnmount(() => {
    observer.disconnect()
    stopWatching?.()
    cancelRender(updateMarks)
  })
}
