import { isEqual, pick } from 'es-toolkit'
import { mergeKeys } from '@/data/documents/mergeLists'
import { type QuestionSource, TestQuestion } from '@/materials/records/TestEditorView'

/*
 * An exercise consists of parts, which `mergeExercises.ts` merges separately: its fields and its questions. A part is
 * identified by the name of the field, or by the id of the question.
 */

export const FIELDS = ['name', 'description', 'topic', 'comment', 'wordsLimit'] as const

/** What users can edit in a quiz, a set of flashcards or an essay task. */
export interface ExerciseContent extends Partial<Record<(typeof FIELDS)[number], string | number>> {
  testQuestions?: readonly QuestionSource[]
}

/** Returns the id of a question or, if it has none, its text. */
export const getQuestionId = ({ _id, question = '' }: QuestionSource): string => _id ?? question

export const listQuestionIds = ({ testQuestions = [] }: ExerciseContent): string[] =>
  testQuestions.map(getQuestionId)

/** Returns the fields of an exercise by their names, and its questions by their ids. */
export const getParts = (exercise: ExerciseContent): Record<string, unknown> => ({
  ...pick(exercise, [...FIELDS]),
  ...Object.fromEntries(
    (exercise.testQuestions ?? []).map((question) => [getQuestionId(question), question]),
  ),
})

/** Converts a part for comparisons, because the server can return a question in another form than it was sent. */
function toComparablePart(part: unknown): unknown {
  if (!part || typeof part !== 'object') return part ?? ''
  const { question, answers, image, audio } = new TestQuestion(part)
  return [question, answers, image ?? '', audio ?? '']
}

export const isSamePart = (one: unknown, other: unknown): boolean =>
  isEqual(toComparablePart(one), toComparablePart(other))

export const isQuestionId = (part: string): boolean => !FIELDS.some((field) => field === part)

/**
 * Returns a copy of an exercise, in which the given parts come from `source`. If `source` does not have one of these
 * questions, the copy does not have it either.
 */
export function copyParts<T extends ExerciseContent>(
  exercise: T,
  source: T,
  partsToCopy: readonly string[],
): T {
  const sourceParts = getParts(source)
  const parts = {
    ...getParts(exercise),
    ...Object.fromEntries(partsToCopy.map((part) => [part, sourceParts[part]])),
  }
  const merged = { ...exercise, ...pick(parts, [...FIELDS]) }
  if (!source.testQuestions) return merged
  const questionIds = mergeKeys(listQuestionIds(exercise), listQuestionIds(source))
  // A deleted question has no part.
  const questions = questionIds.map((id) => parts[id]).filter((question) => question !== undefined)
  // No question is left if two devices have deleted different ones. The user could neither edit nor delete a test
  // without questions, so it keeps those of `source`.
  const testQuestions = questions.length ? questions : source.testQuestions
  return { ...merged, testQuestions, testQuestionsCount: testQuestions.length }
}
