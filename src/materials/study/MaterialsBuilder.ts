import type { Component } from 'vue'
import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'
import { getLogger } from '@/core/logging/Logger'
import {
  EssayTaskView,
  FlashcardView,
  type ParagraphMaterialView,
  ParagraphNoteView,
  QuizView,
  type StudyMaterial,
} from '@/materials/study/ParagraphMaterialView'
import EssayTask from '@/materials/study/tiles/EssayTask.vue'
import FlashcardTask from '@/materials/study/tiles/FlashcardTask.vue'
import ParagraphNote from '@/materials/study/tiles/ParagraphNote.vue'
import QuizTask from '@/materials/study/tiles/QuizTask.vue'

const logger = getLogger('MaterialsBuilder')

type ViewClass = new (material: never, component: Component) => ParagraphMaterialView

/** What a material is shown as, and by which component. */
const views: Partial<Record<MaterialType, [ViewClass, Component]>> = {
  [MaterialTypes.PARA_NOTE]: [ParagraphNoteView, ParagraphNote],
  [MaterialTypes.ESSAY_TASK]: [EssayTaskView, EssayTask],
  [MaterialTypes.QUIZ]: [QuizView, QuizTask],
  [MaterialTypes.FLASHCARD]: [FlashcardView, FlashcardTask],
}

export function createParagraphMaterial(
  type: MaterialType,
  material: StudyMaterial,
): ParagraphMaterialView | null {
  const view = views[type]
  if (view) return new view[0](material as never, view[1])
  logger.warn(`Unsupported materials type: ${type}`)
  return null
}
