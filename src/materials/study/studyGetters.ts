import type { ReadStore } from '@/core/readerStore'
import type { TestEditorView } from '@/materials/records/TestEditorView'
import type { FlashcardMaterial, QuizMaterial } from '@/materials/records/TestMaterial'
import type { BookMaterials, StudyMaterialKind } from '@/materials/study/BookMaterials'
import { createParagraphMaterial } from '@/materials/study/MaterialsBuilder'
import type {
  EssayTaskView,
  ParagraphMaterialView,
  StudyMaterial,
} from '@/materials/study/ParagraphMaterialView'
import type { StudyState } from '@/materials/study/StudyState'

type ViewsByKind = Record<StudyMaterialKind, ParagraphMaterialView[]>

const isDeleted = (material: StudyMaterial): boolean => 'isDeleted' in material && material.isDeleted === true

const toViews = (materials: readonly StudyMaterial[] = []): ParagraphMaterialView[] =>
  materials
    .filter((material) => !isDeleted(material))
    .flatMap((material) => createParagraphMaterial(material.type, material) ?? [])

const listTests = ({ quizes, flashcards }: BookMaterials): (QuizMaterial | FlashcardMaterial)[] => [
  ...Object.values(quizes).flat(),
  ...Object.values(flashcards).flat(),
]

/** Getters of `MaterialsStore` for study materials. */
export const studyGetters = {
  /** Returns the tiles before a paragraph, or undefined if the open book does not have this paragraph. */
  beforeParaMaterialsByParaId:
    ({ beforeParaMaterials }: StudyState) =>
    (paraId: string): ParagraphMaterialView[] | undefined =>
      beforeParaMaterials[paraId],
  /** Returns the tiles after a paragraph. */
  afterParaMaterialsByParaId:
    ({ afterParaMaterials }: StudyState) =>
    (paraId: string): ParagraphMaterialView[] | undefined =>
      afterParaMaterials[paraId],
  /** Returns the materials of a paragraph, from which its tiles are created. */
  getMaterialsByParaId:
    ({ materials }: StudyState) =>
    (bookId: string, paraId: string): Partial<ViewsByKind> => {
      const book = materials[bookId]
      if (!book) return {}
      return {
        paragraphNotes: toViews(book.paragraphNotes[paraId]),
        essayTask: toViews(book.essayTask[paraId]),
        quizes: toViews(book.quizes[paraId]),
        flashcards: toViews(book.flashcards[paraId]),
      }
    },
  getEssayTaskById:
    ({ materials }: StudyState) =>
    (bookId: string, essayTaskId: string): EssayTaskView | null => {
      const tasks = Object.values(materials[bookId]?.essayTask ?? {}).flat()
      const [view = null] = toViews(tasks.filter(({ id }) => id === essayTaskId))
      return view as EssayTaskView | null
    },
  /** Returns all quizzes and flashcards of a book. Essay tasks are not included. */
  getFlattenedExercises:
    ({ materials }: StudyState) =>
    (bookId: string): (QuizMaterial | FlashcardMaterial)[] =>
      materials[bookId] ? listTests(materials[bookId]) : [],
  getTestViewByTestId:
    (_state: StudyState, store: ReadStore) =>
    (bookId: string, testId: string): TestEditorView | undefined =>
      store.getters['MaterialsStore/getFlattenedExercises'](bookId)
        .find(({ id }) => id === testId)
        ?.createTestEditorView(),
}
