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

/** Functions that return a builder for a new material, by type. */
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
/** The builder for a type, or undefined if the type has none. */
type BuilderFor<Type extends MaterialType> = Type extends BuildableType
  ? ReturnType<Builders[Type]>
  : undefined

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

const hasMaterialClass = (type = ''): type is BuildableType => Object.hasOwn(materialClasses, type)

/**
 * Creates a material from its stored record. The caller passes the type, because some records do not contain it.
 * Returns undefined if the type is unknown.
 */
function createMaterialByType({ material, type }: { material: object; type?: string }): Material | undefined {
  if (isOldAnnotation(material)) {
    // Adds the missing type to the stored record, too.
    Object.assign(material, { type: MaterialTypes.ANNOTATION })
    return new AnnotationMaterial(material as AnnotationSource)
  }
  if (!hasMaterialClass(type)) return undefined
  const MaterialClass = materialClasses[type] as new (source: object) => Material
  return new MaterialClass(material)
}

function createBuilderByType<Type extends MaterialType>(type: Type): BuilderFor<Type> {
  return builders[type as BuildableType]?.() as BuilderFor<Type>
}

/**
 * Creates annotations, bookmarks, notes and exercises, and what is needed to show and edit them.
 *
 * Each type of material has a class, such as `BookmarkMaterial`. Its constructor accepts a stored record, and its
 * method `createRawMaterial` returns the form that is stored and sent. Classes with names that end in `View` contain
 * the data of a component.
 */
export const MaterialsFactory = {
  createMaterialByType,
  createBuilderByType,

  // Categories of annotations
  createCategoryBuilder,
  getDefaultCategories,

  // Exercises
  createExersiceListView: (source: ExerciseSource): ExerciseListView => new ExerciseListView(source),
  createTestEditorView: (material: TestMaterial): TestEditorView => material.createTestEditorView(),
  createTestSettings,

  // Tests about single words. "BNC" means the British National Corpus. A `BNCTestQuestion` is a question while it
  // is edited, and a `BNCTestQuestionServer` is the same question in the form that is sent to the server.
  createBNCTestView: (source: ConstructorParameters<typeof BNCTestView>[0]): BNCTestView =>
    new BNCTestView(source),
  getBNCTestQuestionServerClass: (): typeof BNCTestQuestionServer => BNCTestQuestionServer,
  createBNCTestQuestionServer: (question: BNCTestQuestion): BNCTestQuestionServer =>
    createServerQuestion(question),
  getEmptyQuestionParams,

  /** Returns the CSS properties of bookmarks in the text, by selector. */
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
