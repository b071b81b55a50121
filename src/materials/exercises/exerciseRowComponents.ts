import { type Component, markRaw } from 'vue'
import { defineRetryingComponent } from '@/controls/defineRetryingComponent'
import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'

const createLazyComponent = (load: () => Promise<{ default: Component }>): Component =>
  markRaw(defineRetryingComponent(load))

/** The components that show an exercise in a list. */
export const exerciseRowComponents: Partial<Record<MaterialType, Component>> = {
  [MaterialTypes.QUIZ]: createLazyComponent(() => import('@/materials/exercises/QuizItem.vue')),
  [MaterialTypes.FLASHCARD]: createLazyComponent(() => import('@/materials/exercises/FlashcardItem.vue')),
  [MaterialTypes.ESSAY_TASK]: createLazyComponent(() => import('@/materials/exercises/EssayItem.vue')),
}
