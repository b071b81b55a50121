import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import type { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import type { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import type { StoredStudyMaterials } from '@/materials/records/StoredStudyMaterials'
import type { FlashcardMaterial, QuizMaterial } from '@/materials/records/TestMaterial'
import { setMaterialsByParaId } from '@/materials/study/setMaterialsByParaId'

/** By the prefixed ids of their paragraphs. */
export type MaterialsByParaId<Material> = Record<string, Material[]>

/** What stands between the paragraphs of one book. */
export interface BookMaterials {
  /** Deleted ones included. */
  paragraphNotes: MaterialsByParaId<ParaNoteMaterial>
  essayTask: MaterialsByParaId<EssayTaskMaterial>
  quizes: MaterialsByParaId<QuizMaterial>
  flashcards: MaterialsByParaId<FlashcardMaterial>
}

export type StudyMaterialKind = keyof BookMaterials

export function createBookMaterials(stored: StoredStudyMaterials = {}): BookMaterials {
  const { comments = [], essayTask = [], test = [] } = stored
  const testsOf = (type: string): object[] => test.filter(({ testType }) => testType === type)
  const group = <Kind extends StudyMaterialKind>(materials: object[]): BookMaterials[Kind] =>
    setMaterialsByParaId(materials) as BookMaterials[Kind]
  return {
    paragraphNotes: group<'paragraphNotes'>(comments),
    essayTask: group<'essayTask'>(essayTask),
    quizes: group<'quizes'>(testsOf(MaterialTypes.QUIZ)),
    flashcards: group<'flashcards'>(testsOf(MaterialTypes.FLASHCARD)),
  }
}
