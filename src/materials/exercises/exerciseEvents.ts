import type { MaterialType } from '@/core/constants/materials/MaterialTypes'
import type { ExerciseRow } from '@/materials/exercises/ExerciseRow'

/** The property that contains the exercise in the data of the event. */
type ExerciseKey = 'quiz' | 'flashcard' | 'essay'

/** Emitted when the user clicks the button of an exercise in a list. */
export type ExerciseEvent = { exerciseType?: MaterialType } & (
  | { task: 'edit'; data: { id?: string } }
  | { task: 'startAssessment'; data: Partial<Record<ExerciseKey, ExerciseRow>> }
)

export const createEditEvent = ({ id, type }: ExerciseRow): ExerciseEvent => ({
  task: 'edit',
  exerciseType: type,
  data: { id },
})

export const createStartEvent = (exercise: ExerciseRow, key: ExerciseKey): ExerciseEvent => ({
  task: 'startAssessment',
  exerciseType: exercise.type,
  data: { [key]: exercise },
})
