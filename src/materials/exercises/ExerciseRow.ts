import type { MaterialType } from '@/core/constants/materials/MaterialTypes'

/** What a row in a list of exercises shows. */
export interface ExerciseRow {
  readonly id?: string
  readonly name?: string
  description?: string
  readonly type?: MaterialType
  /** The number of the paragraph as it is shown. */
  paraNum: string
  /** Of the questions, or the fewest words of an essay. */
  readonly count?: number
  readonly isCompleted?: boolean
}
