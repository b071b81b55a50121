import type { MaterialType } from '@/core/constants/materials/MaterialTypes'

/**
 * An exercise as it is shown in a list. The components of the list cannot import the class `ExerciseListView`, which
 * implements this interface, because it imports them.
 */
export interface ExerciseRow {
  readonly id?: string
  readonly name?: string
  description?: string
  readonly type?: MaterialType
  /** The paragraph number that the user sees next to the text. */
  paraNum: string
  /** The number of questions, or the number of words that an essay should have. */
  readonly count?: number
  readonly isCompleted?: boolean
}
