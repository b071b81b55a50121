import { onBeforeUnmount, onMounted, watch, type Ref } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { listParagraphMarks, type ParagraphIds } from '@/materials/marks/listParagraphMarks'
import { cancelRender, renderNowOrSchedule, scheduleRender } from '@/materials/marks/scheduleRender'
import { watchMaterials } from '@/materials/marks/watchMaterials'
import { updateParagraphMarks } from '@/materials/marks/updateParagraphMarks'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

/** The paragraph beside which an element stands; its text may come later than the element. */
export const findParagraphNextTo = (element: Element | null): Element | null =>
  element?.parentElement?.querySelector('[data-ww]') ?? null

/** Keeps the marks of the paragraph beside the column in step with the stores and with each new drawing. */
export function useParagraphMarks(
  column: Readonly<Ref<HTMLElement | null>>,
  getBookId: () => string,
  onDrawn: (place: ParagraphIds) => void,
  onFailure: (error: unknown) => void,
): void {
  const store = useAppStore()
  let place: ParagraphIds | undefined
  let stopFollowing: (() => void) | undefined

  function draw(): void {
    const paragraph = findParagraphNextTo(column.value)
    if (!paragraph) return
    const blockId = ContentDomUtils.getBlockIdFromPara(paragraph) || paragraph.id
    place = { bookId: getBookId(), blockId, paraId: paragraph.id }
    try {
      updateParagraphMarks(paragraph, listParagraphMarks(store, place))
      onDrawn(place)
    } catch (error) {
      onFailure(error)
    }
  }

  // A changed text is drawn anew beside the column, without any marks.
  const drawings = new MutationObserver(() => scheduleRender(draw))

  onMounted(() => {
    const item = column.value?.parentElement
    if (item) drawings.observe(item, { childList: true })
    stopFollowing = watchMaterials(store, (blockId) => {
      if (!blockId || !place || [place.blockId, place.paraId].includes(blockId)) scheduleRender(draw)
    })
    renderNowOrSchedule(draw)
  })
  watch(getBookId, () => scheduleRender(draw))
  onBeforeUnmount(() => {
    drawings.disconnect()
    stopFollowing?.()
    cancelRender(draw)
  })
}
