import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import type { ReadStore } from '@/core/readerStore'
import { ParagraphNoteView, type ParagraphMaterialView } from '@/materials/study/ParagraphMaterialView'
import type { TilesByParaId } from '@/materials/study/StudyState'
import { createLookup } from '@/reader/publication/createLookup'

/** Most paragraphs have none; since it stays the same list, they need not be drawn again. */
const none: ParagraphMaterialView[] = []

const isBefore = (view: ParagraphMaterialView): boolean =>
  view instanceof ParagraphNoteView && view.position === MaterialPositions.BEFORE_PARAGRAPH

/** What stands before and what stands after each paragraph of a book. */
export function buildTiles(
  { getters }: ReadStore,
  bookId: string,
  paraNum: number,
): { before: TilesByParaId; after: TilesByParaId } {
  const before: TilesByParaId = createLookup()
  const after: TilesByParaId = createLookup()
  for (let number = 1; number <= paraNum; number++) {
    const paraId = `para_${number}`
    const {
      paragraphNotes = none,
      essayTask = none,
      flashcards = none,
      quizes = none,
    } = getters['MaterialsStore/getMaterialsByParaId'](bookId, paraId)
    const notesBefore = paragraphNotes.filter(isBefore)
    const notesAfter = paragraphNotes.filter((note) => !isBefore(note))
    before[paraId] = notesBefore.length ? notesBefore : none
    const others = [...notesAfter, ...essayTask, ...flashcards, ...quizes]
    after[paraId] = others.length ? others : none
  }
  return { before, after }
}
