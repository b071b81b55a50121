import { mapValues, partition } from 'es-toolkit'
import type { QuestionSource } from '@/materials/records/TestEditorView'
import { type Edits, listExpectedVersions } from '@/materials/study/exerciseEdits'
import {
  type ExerciseContent,
  getParts,
  getQuestionId,
  isSamePart,
  listQuestionIds,
} from '@/materials/study/exerciseParts'

/*
 * The server can store a question under another id than the one with which it was sent. Such questions are recognised
 * by their content. For example, this device has sent the question "Who?" with the id "a". The server has no question
 * "a", but a question "Who?" with the id "7", which this device does not know.
 */

/**
 * Whether the server has stored a question of this device under another id. Then the question is missing under its own
 * id, but the same content is stored under an id that this device does not know.
 */
export function hasReplacedIds(
  { testQuestions: storedQuestions = [] }: ExerciseContent,
  change: ExerciseContent,
  edits: Edits,
): boolean {
  const storedIds = storedQuestions.map(getQuestionId)
  /** For each part, the versions that the server can have. */
  const expectedVersions: Record<string, unknown[]> = {
    ...mapValues(getParts(change), (part) => [part]),
    ...mapValues(edits, listExpectedVersions),
  }
  // This includes the versions of fields, but these never have the same content as a question.
  const missingVersions = Object.entries(expectedVersions).flatMap(([id, versions]) =>
    storedIds.includes(id) ? [] : versions,
  )
  const unknownQuestions = storedQuestions.filter(
    (question) => !Object.hasOwn(expectedVersions, getQuestionId(question)),
  )
  return unknownQuestions.some((question) => missingVersions.some((version) => isSamePart(version, question)))
}

/**
 * Returns the exercise with the ids that its questions have on the server. A question has another id there if the
 * server has replaced it, or if another device has deleted the question and entered it again. Edited questions keep
 * their ids, because `edits` refers to them.
 */
export function adoptStoredIds<T extends ExerciseContent>(
  exercise: T,
  edits: Edits,
  { testQuestions: storedQuestions = [] }: ExerciseContent,
): T {
  const editedParts = Object.keys(edits)
  const localIds = [...listQuestionIds(exercise), ...editedParts]
  const [sharedQuestions, unknownQuestions] = partition(storedQuestions, (question) =>
    localIds.includes(getQuestionId(question)),
  )
  // If no id is the same, the server has probably replaced all of them. `hasReplacedIds` detects this.
  if (!sharedQuestions.length) return exercise
  const idsToKeep = [...sharedQuestions.map(getQuestionId), ...editedParts]
  const findStored = (question: QuestionSource): QuestionSource | undefined =>
    idsToKeep.includes(getQuestionId(question))
      ? undefined
      : unknownQuestions.find((other) => isSamePart(other, question))
  return {
    ...exercise,
    testQuestions: exercise.testQuestions?.map((question) => findStored(question) ?? question),
  }
}
