import { type Component, markRaw } from 'vue'
import { defineRetryingComponent } from '@/controls/defineRetryingComponent'
import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'

const row = (load: () => Promise<{ default: Component }>): Component => markRaw(defineRetryingComponent(load))

/** Which component draws the row of an exercise in a list. */
export const exerciseRowComponents: Partial<Record<MaterialType, Component>> = {
  [MaterialTypes.QUIZ]: row(() => import('@/materials/exercises/QuizItem.vue')),
  [MaterialTypes.FLASHCARD]: row(() => import('@/materials/exercises/FlashcardItem.vue')),
  [MaterialTypes.ESSAY_TASK]: row(() => import('@/materials/exercises/EssayItem.vue')),
}
