/*
 * Searches the essay tasks, quizzes and flashcards of every book for one id, and returns the first
 * match or undefined.
 */
import type { BookMaterials, MaterialsByParaId } from '@/materials/study/BookMaterials'
import type { StudyMaterial } from '@/materials/study/ParagraphMaterialView'

/**
 * Each kind groups its materials by paragraph, so `flat` joins those groups into one list.
 */
const listExercises = ({ essayTask, quizes, flashcards }: BookMaterials): StudyMaterial[] =>
  [essayTask, quizes, flashcards].flatMap((kind: MaterialsByParaId<StudyMaterial>) =>
    Object.values(kind).flat(),
  )

/** Finds an exercise in the materials of all books. */
export const findExercise = (
  materials: Record<string, BookMaterials>,
  exerciseId: string,
): StudyMaterial | undefined =>
  Object.values(materials)
    .flatMap(listExercises)
    .find(({ id }) => id === exerciseId)
