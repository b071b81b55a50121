import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { BookMaterials, MaterialsByParaId } from '@/materials/study/BookMaterials'
import type { StudyMaterial } from '@/materials/study/ParagraphMaterialView'

const listExercises = ({ essayTask, quizes, flashcards }: BookMaterials): StudyMaterial[] =>
  [essayTask, quizes, flashcards].flatMap((kind: MaterialsByParaId<StudyMaterial>) =>
    Object.values(kind).flat(),
  )

/** Returns the `modifiedAt` for a new change of an exercise, which must be later than its last change. */
export const getNextChangeTime = (materials: Record<string, BookMaterials>, exerciseId: string): number =>
  getTimeAfter(
    Object.values(materials)
      .flatMap(listExercises)
      .find(({ id }) => id === exerciseId)?.modifiedAt,
  )
