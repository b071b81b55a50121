import { uniqWith } from 'es-toolkit'
import { type ExerciseContent, getParts, isSamePart } from '@/materials/study/exerciseParts'

/**
 * An unsaved change of one part of an exercise. For example, the user renames a quiz from "A" to "B", and then to "C"
 * before the server has confirmed the first change. `before` is then "A", and `sent` contains "B".
 */
export interface Edit {
  /** The part before the change. Undefined for a new question. */
  before?: unknown
  /**
   * The versions between `before` and the current one. The server may have saved one of them, even if this device has
   * received no response.
   */
  sent?: unknown[]
  /** The time of the last change. */
  time: number
}

/** The edits of an exercise. Each key is the name of a field or the id of a question. */
export type Edits = Record<string, Edit>

/** An exercise as it is stored and sent. A deleted one contains only its id, `modifiedAt` and `isDeleted`. */
export interface ExerciseRecord extends ExerciseContent {
  _id?: string
  publicationId?: string
  modifiedAt?: number
  isDeleted?: true
  /** The changes that the server does not have yet. Without `edits`, the record replaces the stored exercise. */
  edits?: Edits
}

export const getModificationTime = ({ modifiedAt = 0 }: ExerciseRecord): number => modifiedAt

/** Returns the edits that lead from one version of an exercise to the next. */
export function diffExercises(before: ExerciseContent, after: ExerciseRecord): Edits {
  const [oldParts, newParts] = [getParts(before), getParts(after)]
  const changed = Object.keys({ ...oldParts, ...newParts }).filter(
    (part) => !isSamePart(oldParts[part], newParts[part]),
  )
  return Object.fromEntries(
    changed.map((part) => [part, { before: oldParts[part], time: getModificationTime(after) }]),
  )
}

/** Returns the versions of a part that the server can have if no other device has changed it. */
export const listExpectedVersions = ({ before, sent = [] }: Edit): unknown[] => [before, ...sent]

/** Merges two edits of the same part. */
export const mergeEdits = ({ before, sent = [], time }: Edit, later: Edit): Edit => ({
  before,
  sent: uniqWith([...sent, ...listExpectedVersions(later)], isSamePart),
  time: Math.max(time, later.time),
})
