import { onBeforeUnmount, onMounted, watch, type Ref } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { collectMarks, type ParagraphPlace } from '@/materials/marks/collectMarks'
import { dismissDrawing, drawAtOnce, drawInSlices } from '@/materials/marks/drawInSlices'
import { followMaterials } from '@/materials/marks/followMaterials'
import { markParagraph } from '@/materials/marks/markParagraph'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

/** The paragraph beside which an element stands; its text may come later than the element. */
export const findParagraphBeside = (element: Element | null): Element | null =>
  element?.parentElement?.querySelector('[data-ww]') ?? null

/** Keeps the marks of the paragraph beside the column in step with the stores and with each new drawing. */
export function useParagraphMarks(
  column: Readonly<Ref<HTMLElement | null>>,
  getBookId: () => string,
  onDrawn: (place: ParagraphPlace) => void,
  onFailure: (error: unknown) => void,
): void {
  const store = useAppStore()
  let place: ParagraphPlace | undefined
  let stopFollowing: (() => void) | undefined

  function draw(): void {
    const paragraph = findParagraphBeside(column.value)
    if (!paragraph) return
    const blockId = ContentDomUtils.getBlockIdFromPara(paragraph) || paragraph.id
    place = { bookId: getBookId(), blockId, paraId: paragraph.id }
    try {
      markParagraph(paragraph, collectMarks(store, place))
      onDrawn(place)
    } catch (error) {
      onFailure(error)
    }
  }

  // A changed text is drawn anew beside the column, without any marks.
  const drawings = new MutationObserver(() => drawInSlices(draw))

  onMounted(() => {
    const item = column.value?.parentElement
    if (item) drawings.observe(item, { childList: true })
    stopFollowing = followMaterials(store, (blockId) => {
      if (!blockId || !place || [place.blockId, place.paraId].includes(blockId)) drawInSlices(draw)
    })
    drawAtOnce(draw)
  })
  watch(getBookId, () => drawInSlices(draw))
  onBeforeUnmount(() => {
    drawings.disconnect()
    stopFollowing?.()
    dismissDrawing(draw)
  })
}
