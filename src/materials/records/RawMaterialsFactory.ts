import { createRawBookmark } from '@/materials/records/BookmarkMaterial'
import { createRawEssayTask, createRawEssayTaskBuilder } from '@/materials/records/EssayTaskMaterial'
import { createRawNoteHashtag } from '@/materials/records/NoteHashtagMaterial'
import {
  createRawParaNoteBuilder,
  RawParaNote,
  type ParaNoteSource,
} from '@/materials/records/ParaNoteMaterial'
import { createRawAnnotation, createRawAnnotationBuilder } from '@/materials/records/RawAnnotation'
import { createRawParaSummaryBuilder } from '@/materials/records/RawParaSummary'
import { createRawQuestionBuilder, createRawTest, createRawTestBuilder } from '@/materials/records/RawTest'

/**
 * Creates materials in the form that is stored and sent. The application itself does not use this object at present: it
 * calls the method `createRawMaterial` of each material.
 */
export const RawMaterialsFactory = {
  createRawAnnotation,
  createRawBookmark,
  createRawNoteHashtag,
  createRawParaNote: (source: ParaNoteSource): RawParaNote => new RawParaNote(source),
  createRawEssayTask,
  createRawTest,
  createRawAnnotationBuilder,
  createRawParaNoteBuilder,
  createRawEssayTaskBuilder,
  createRawParaSummaryBuilder,
  createRawQuestionBuilder,
  createRawTestBuilder,
}
