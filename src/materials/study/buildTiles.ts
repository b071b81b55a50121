import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import type { ReadStore } from '@/core/readerStore'
import { ParagraphNoteView, type ParagraphMaterialView } from '@/materials/study/ParagraphMaterialView'
import type { TilesByParaId } from '@/materials/study/StudyState'
import { createLookup } from '@/reader/publication/createLookup'

/** Most paragraphs have no tiles. They share this array, so that Vue does not render them again after each change. */
const noTiles: ParagraphMaterialView[] = []

const isBeforeParagraph = (view: ParagraphMaterialView): boolean =>
  view instanceof ParagraphNoteView && view.position === MaterialPositions.BEFORE_PARAGRAPH

/** Returns the tiles before and after each paragraph of a book. */
export function buildTiles(
  { getters }: ReadStore,
  bookId: string,
  paragraphCount: number,
): { before: TilesByParaId; after: TilesByParaId } {
  const before: TilesByParaId = createLookup()
  const after: TilesByParaId = createLookup()
  for (let number = 1; number <= paragraphCount; number++) {
    const paraId = `para_${number}`
    const {
      paragraphNotes = noTiles,
      essayTask = noTiles,
      flashcards = noTiles,
      quizes = noTiles,
    } = getters['MaterialsStore/getMaterialsByParaId'](bookId, paraId)
    const notesBefore = paragraphNotes.filter(isBeforeParagraph)
    const notesAfter = paragraphNotes.filter((note) => !isBeforeParagraph(note))
    before[paraId] = notesBefore.length ? notesBefore : noTiles
    const tilesAfter = [...notesAfter, ...essayTask, ...flashcards, ...quizes]
    after[paraId] = tilesAfter.length ? tilesAfter : noTiles
  }
  return { before, after }
}
