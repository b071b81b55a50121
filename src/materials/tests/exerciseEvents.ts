/*
 * Builds the events that a row of the exercise list sends when one of its buttons is pressed, with
 * `task` telling the two kinds apart.
 */
import type { MaterialType } from '@/core/constants/materials/MaterialTypes'
import type { ExerciseListView } from '@/materials/records/ExerciseListView'

type RowKey = 'quiz' | 'flashcard' | 'essay'

/** What the press of a row's button asks for. */
export type ExerciseEvent = { exerciseType?: MaterialType } & (
  | { task: 'edit'; data: { id?: string } }
  | { task: 'startAssessment'; data: Partial<Record<RowKey, ExerciseListView>> }
)

export const askToEdit = ({ id, type }: ExerciseListView): ExerciseEvent => ({
  task: 'edit',
  exerciseType: type,
  data: { id },
})

/**
 * The row is stored under the given key, so "essay" produces `{ essay: row }`.
 */
export const askToStart = (row: ExerciseListView, key: RowKey): ExerciseEvent => ({
  task: 'startAssessment',
  exerciseType: row.type,
  data: { [key]: row },
})
