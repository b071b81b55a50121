import type { MaterialType } from '@/core/constants/materials/MaterialTypes'

/** What a row of an exercise list shows. */
export interface ExerciseRow {
  id: string
  type: MaterialType
  /** The paragraph number shown in the row. */
  paraNum: string
  name?: string
  description?: string
  /** Of questions, or the fewest words of an essay. */
  count?: number
  isCompleted?: boolean
}

type RowKey = 'quiz' | 'flashcard' | 'essay'

/** What the press of a row's button asks for. */
export type ExerciseEvent = { exerciseType: MaterialType } & (
  | { task: 'edit'; data: { id: string } }
  | { task: 'startAssessment'; data: Partial<Record<RowKey, ExerciseRow>> }
)

export const askToEdit = ({ id, type }: ExerciseRow): ExerciseEvent => ({
  task: 'edit',
  exerciseType: type,
  data: { id },
})

export const askToStart = (row: ExerciseRow, key: RowKey): ExerciseEvent => ({
  task: 'startAssessment',
  exerciseType: row.type,
  data: { [key]: row },
})
