import { type Ref, ref, shallowRef, watch, watchPostEffect } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { avoidNoteOverlaps } from '@/materials/margin/avoidNoteOverlaps'
import { measureMarkTops } from '@/materials/margin/measureMarkTops'
import { measureOnNextFrame, measureOnResize } from '@/materials/margin/measureOnNextFrame'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

interface MarginOptions {
  /** The margin next to the paragraph. */
  margin: Readonly<Ref<HTMLElement | null>>
  /** The column of expanded notes. Null while the notes are shown as markers. */
  column: Readonly<Ref<HTMLElement | null>>
  findParagraph: () => Element | null
  /** The notes of the paragraph, in the order of its text. */
  getNotes: () => AnnotationMaterial[]
  isExpanded: () => boolean
  /** The note that must be next to its text. Undefined if no note is selected. */
  getSelectedId: () => string | undefined
  /** Whether the paragraph is near the viewport. If not, changes of its size are ignored. */
  isNear: () => boolean
}

/**
 * Returns the positions of a paragraph's notes in the margin. Measures them again when the notes, the font or the size
 * of the paragraph change. After other changes, call `scheduleMeasure`.
 */
export function useNotePositions(options: MarginOptions) {
  const { getters } = useAppStore()
  /** The top of each note's marker, in px from the top of the margin. Empty until they are measured. */
  const markerTops = shallowRef<number[]>([])
  /** The top of the column of expanded notes. Undefined at first, so that CSS does not animate the first position. */
  const columnTop = ref<number>()
  /** Whether the expanded notes extend below the paragraph. */
  const isTooLong = ref(false)

  /**
   * Returns the top that the column must have so that the selected note is next to its text. If no note is selected,
   * the first one is next to its text.
   * @param markTops The tops of the annotated words, by annotation id.
   */
  function getColumnTop(markTops: Map<string, number>, firstNoteTop: number): number {
    const selectedId = options.getSelectedId() ?? ''
    const markTop = markTops.get(selectedId)
    const index = options.getNotes().findIndex(({ id }) => id === selectedId)
    const chip = options.column.value?.children[index]
    return markTop !== undefined && chip instanceof HTMLElement ? markTop - chip.offsetTop : firstNoteTop
  }

  /** Reads the layout, and returns a function that moves the notes. */
  function measureNotes(): () => void {
    const margin = options.margin.value
    const paragraph = options.findParagraph()
    // On a small screen, CSS hides the margin.
    if (!paragraph || !margin?.getClientRects().length) return () => undefined
    const markTops = measureMarkTops(paragraph, margin)
    const topsInOrder = options.getNotes().map(({ id }) => markTops.get(id) ?? 0)
    // While the notes are expanded, only the first top has a visible effect: it positions the column. Below it, the
    // notes follow each other, and CSS hides the markers.
    const noteTops = options.isExpanded() ? avoidNoteOverlaps(topsInOrder) : topsInOrder
    const top = getColumnTop(markTops, noteTops[0] ?? 0)
    const bottom = top + (options.column.value?.offsetHeight ?? 0)
    const isBelowMargin = bottom > margin.clientHeight
    return () => {
      markerTops.value = noteTops
      columnTop.value = top
      isTooLong.value = isBelowMargin
    }
  }

  const scheduleMeasure = (): void => measureOnNextFrame(measureNotes)
  watch(options.getNotes, scheduleMeasure)
  watch(() => getters['ReadingSettingsStore/getFontName'], scheduleMeasure)
  watchPostEffect((onCleanup) => {
    const item = options.margin.value?.closest('.item')
    if (options.isNear() && item) onCleanup(measureOnResize(item, measureNotes))
  })

  return { markerTops, columnTop, isTooLong, scheduleMeasure }
}
