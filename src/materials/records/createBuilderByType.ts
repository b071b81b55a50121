/*
 * Finds the function for a material type in a table and calls it anew for each request. The types
 * are computed from the same table, so a caller that passes a literal type gets the setters of
 * exactly that material.
 */
import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'
import { createAnnotationBuilder } from '@/materials/records/AnnotationMaterial'
import { createBookmarkBuilder } from '@/materials/records/BookmarkMaterial'
import { createEssayTaskBuilder } from '@/materials/records/EssayTaskMaterial'
import { createNoteHashtagBuilder } from '@/materials/records/NoteHashtagMaterial'
import { createParaNoteBuilder } from '@/materials/records/ParaNoteMaterial'
import { createFlashcardBuilder, createQuizBuilder } from '@/materials/records/TestMaterial'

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
type BuildableType = keyof Builders
/** The builder for a type, or undefined if the type has none. */
type BuilderFor<Type extends MaterialType> = Type extends BuildableType
  ? ReturnType<Builders[Type]>
  : undefined

export function createBuilderByType<Type extends MaterialType>(type: Type): BuilderFor<Type> {
  // The first cast only permits the lookup: `type` can still be missing from the table, and `?.`
  // then returns undefined instead of throwing. The second is needed because TypeScript cannot
  // resolve `BuilderFor` while `Type` is still generic.
  return builders[type as BuildableType]?.() as BuilderFor<Type>
}
