import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import type { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import type { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import type { StoredStudyMaterials } from '@/materials/records/StoredStudyMaterials'
import type { FlashcardMaterial, QuizMaterial } from '@/materials/records/TestMaterial'
import { setMaterialsByParaId } from '@/materials/study/setMaterialsByParaId'

/** Lists of materials, by the `paraId` of their paragraph. */
export type MaterialsByParaId<Material> = Record<string, Material[]>

/** The study materials of one book. */
export interface BookMaterials {
  /** Includes deleted notes. Otherwise, merging the notes with those of another device would bring them back. */
  paragraphNotes: MaterialsByParaId<ParaNoteMaterial>
  essayTask: MaterialsByParaId<EssayTaskMaterial>
  quizes: MaterialsByParaId<QuizMaterial>
  flashcards: MaterialsByParaId<FlashcardMaterial>
}

export type StudyMaterialKind = keyof BookMaterials

/** Groups stored materials by type and paragraph. */
export function createBookMaterials(stored: StoredStudyMaterials = {}): BookMaterials {
  const { comments = [], essayTask = [], test = [] } = stored
  const quizes = test.filter(({ testType }) => testType === MaterialTypes.QUIZ)
  const flashcards = test.filter(({ testType }) => testType === MaterialTypes.FLASHCARD)
  return {
    paragraphNotes: setMaterialsByParaId(comments) as BookMaterials['paragraphNotes'],
    essayTask: setMaterialsByParaId(essayTask) as BookMaterials['essayTask'],
    quizes: setMaterialsByParaId(quizes) as BookMaterials['quizes'],
    flashcards: setMaterialsByParaId(flashcards) as BookMaterials['flashcards'],
  }
}
