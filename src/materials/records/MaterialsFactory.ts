import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'
import { createCategoryBuilder } from '@/materials/records/AnnotationCategory'
import {
  AnnotationMaterial,
  createAnnotationBuilder,
  type AnnotationSource,
} from '@/materials/records/AnnotationMaterial'
import { BookmarkMaterial, BOOKMARK_CLASS, createBookmarkBuilder } from '@/materials/records/BookmarkMaterial'
import {
  type BNCTestQuestion,
  BNCTestQuestionServer,
  BNCTestView,
  createServerQuestion,
  getEmptyQuestionParams,
} from '@/materials/records/BNCTestView'
import { createEssayTaskBuilder, EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { ExerciseListView, type ExerciseSource } from '@/materials/records/ExerciseListView'
import { createNoteHashtagBuilder, NoteHashtagMaterial } from '@/materials/records/NoteHashtagMaterial'
import { createParaNoteBuilder, ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import { getDefaultCategories } from '@/materials/records/PresetCategories'
import type { TestEditorView } from '@/materials/records/TestEditorView'
import {
  createFlashcardBuilder,
  createQuizBuilder,
  FlashcardMaterial,
  QuizMaterial,
  type TestMaterial,
} from '@/materials/records/TestMaterial'
import { createTestSettings } from '@/materials/records/TestSettings'

const builders = {
  [MaterialTypes.PARA_NOTE]: createParaNoteBuilder,
  [MaterialTypes.BOOKMARK]: createBookmarkBuilder,
  [MaterialTypes.ANNOTATION]: createAnnotationBuilder,
  [MaterialTypes.QUIZ]: createQuizBuilder,
  [MaterialTypes.ESSAY_TASK]: createEssayTaskBuilder,
  [MaterialTypes.FLASHCARD]: createFlashcardBuilder,
  [MaterialTypes.NOTE_HASHTAG]: createNoteHashtagBuilder,
}
type Builders = typeof builders
export type BuildableType = keyof Builders

const materialClasses = {
  [MaterialTypes.ANNOTATION]: AnnotationMaterial,
  [MaterialTypes.PARA_NOTE]: ParaNoteMaterial,
  [MaterialTypes.QUIZ]: QuizMaterial,
  [MaterialTypes.ESSAY_TASK]: EssayTaskMaterial,
  [MaterialTypes.FLASHCARD]: FlashcardMaterial,
  [MaterialTypes.BOOKMARK]: BookmarkMaterial,
  [MaterialTypes.NOTE_HASHTAG]: NoteHashtagMaterial,
}

export type Material = InstanceType<(typeof materialClasses)[BuildableType]>

const oldAnnotationFields = ['blockId', 'start', 'end', 'note', 'category']

/** Recognises annotations that were stored before materials had a type. */
const isOldAnnotation = (material: object): boolean =>
  oldAnnotationFields.every((field) => Object.hasOwn(material, field)) && !Object.hasOwn(material, 'type')

/** Creates a material from its stored record. Returns undefined if the type is unknown. */
function createMaterialByType({ material, type }: { material: object; type?: string }): Material | undefined {
  if (isOldAnnotation(material)) {
    return new AnnotationMaterial(
      Object.assign(material, { type: MaterialTypes.ANNOTATION }) as AnnotationSource,
    )
  }
  const MaterialClass = Object.hasOwn(materialClasses, type ?? '')
    ? (materialClasses[type as BuildableType] as new (source: object) => Material)
    : undefined
  return MaterialClass && new MaterialClass(material)
}

/** Creates annotations, bookmarks, notes and exercises, with their categories and hashtags. */
export const MaterialsFactory = {
  createMaterialByType,
  createBuilderByType: <Type extends MaterialType>(
    type: Type,
  ): Type extends BuildableType ? ReturnType<Builders[Type]> : undefined =>
    builders[type as BuildableType]?.() as Type extends BuildableType
      ? ReturnType<Builders[Type]>
      : undefined,
  createCategoryBuilder,
  getDefaultCategories,
  createExersiceListView: (source: ExerciseSource): ExerciseListView => new ExerciseListView(source),
  createTestEditorView: (material: TestMaterial): TestEditorView => material.createTestEditorView(),
  createBNCTestView: (source: ConstructorParameters<typeof BNCTestView>[0]): BNCTestView =>
    new BNCTestView(source),
  getBNCTestQuestionServerClass: (): typeof BNCTestQuestionServer => BNCTestQuestionServer,
  createBNCTestQuestionServer: (question: BNCTestQuestion): BNCTestQuestionServer =>
    createServerQuestion(question),
  getEmptyQuestionParams,
  createTestSettings,
  getBookmarkCategoryStyles: (): Record<string, Record<string, string>> => ({
    [`.${BOOKMARK_CLASS}`]: {
      background: 'none',
      'box-shadow': 'none',
      'background-color': '#fbc333',
      color: 'black',
      cursor: 'pointer',
    },
  }),
}
