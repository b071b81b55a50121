/*
 * Turns a study material into the view shown beside its paragraph, by looking up the view class
 * and the Vue component for its type in one table. The view carries its component, so the code
 * that renders it needs no second lookup. A type without an entry is logged and gives null, which
 * callers have to handle.
 */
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

/**
 * The parameter type `never` lets constructors that take different materials fit one type. In
 * return, `createParagraphMaterial` has to cast, so the compiler does not check that `type` and
 * `material` belong together.
 */
type ViewClass = new (material: never, component: Component) => ParagraphMaterialView

/** How a type of material is displayed. */
interface Display {
  View: ViewClass
  /** The component that renders the view. */
  component: Component
}

const displaysByType: Partial<Record<MaterialType, Display>> = {
  [MaterialTypes.PARA_NOTE]: { View: ParagraphNoteView, component: ParagraphNote },
  [MaterialTypes.ESSAY_TASK]: { View: EssayTaskView, component: EssayTask },
  [MaterialTypes.QUIZ]: { View: QuizView, component: QuizTask },
  [MaterialTypes.FLASHCARD]: { View: FlashcardView, component: FlashcardTask },
}

/** Returns the view of a study material, or null if there is none for its type. */
export function createParagraphMaterial(
  type: MaterialType,
  material: StudyMaterial,
): ParagraphMaterialView | null {
  const display = displaysByType[type]
  if (display) return new display.View(material as never, display.component)
  logger.warn(`Unsupported materials type: ${type}`)
  return null
}
