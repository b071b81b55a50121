import { createCategoryBuilder } from '@/materials/records/AnnotationCategory'
import {
  type BNCTestQuestion,
  BNCTestQuestionServer,
  BNCTestView,
  createServerQuestion,
  getEmptyQuestionParams,
} from '@/materials/records/BNCTestView'
import { getBookmarkCategoryStyles } from '@/materials/records/BookmarkMaterial'
import { createBuilderByType } from '@/materials/records/createBuilderByType'
import { createMaterialByType } from '@/materials/records/createMaterialByType'
import { ExerciseListView, type ExerciseSource } from '@/materials/records/ExerciseListView'
import { getDefaultCategories } from '@/materials/records/PresetCategories'
import type { TestEditorView } from '@/materials/records/TestEditorView'
import type { TestMaterial } from '@/materials/records/TestMaterial'
import { createTestSettings } from '@/materials/records/TestSettings'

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

  // Tests about single words: see `BNCTestView.ts`
  createBNCTestView: (source: ConstructorParameters<typeof BNCTestView>[0]): BNCTestView =>
    new BNCTestView(source),
  /** Returns the class, with which a caller can check whether a question is already in the server's form. */
  getBNCTestQuestionServerClass: (): typeof BNCTestQuestionServer => BNCTestQuestionServer,
  createBNCTestQuestionServer: (question: BNCTestQuestion): BNCTestQuestionServer =>
    createServerQuestion(question),
  getEmptyQuestionParams,

  // Bookmarks
  getBookmarkCategoryStyles,
}
