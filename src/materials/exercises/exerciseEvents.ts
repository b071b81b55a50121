import type { MaterialType } from '@/core/constants/materials/MaterialTypes'
import type { ExerciseRow } from '@/materials/exercises/ExerciseRow'

type RowKey = 'quiz' | 'flashcard' | 'essay'

/** What the press of a row's button asks for. */
export type ExerciseEvent = { exerciseType?: MaterialType } & (
  | { task: 'edit'; data: { id?: string } }
  | { task: 'startAssessment'; data: Partial<Record<RowKey, ExerciseRow>> }
)

export const createEditEvent = ({ id, type }: ExerciseRow): ExerciseEvent => ({
  task: 'edit',
  exerciseType: type,
  data: { id },
})

export const createStartEvent = (row: ExerciseRow, key: RowKey): ExerciseEvent => ({
  task: 'startAssessment',
  exerciseType: row.type,
  data: { [key]: row },
})
