import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { BookMaterials, MaterialsByParaId } from '@/materials/study/BookMaterials'
import type { StudyMaterial } from '@/materials/study/ParagraphMaterialView'

const listExercises = ({ essayTask, quizes, flashcards }: BookMaterials): StudyMaterial[] =>
  [essayTask, quizes, flashcards].flatMap((kind: MaterialsByParaId<StudyMaterial>) => Object.values(kind).flat())

/** For a change of the exercise with this id, in whatever book it stands. */
export const getNextChangeTime = (materials: Record<string, BookMaterials>, exerciseId: string): number =>
  getTimeAfter(
    Object.values(materials)
      .flatMap(listExercises)
      .find(({ id }) => id === exerciseId)?.modifiedAt,
  )
