import { isEqual, mapValues, partition, pick, uniqWith } from 'es-toolkit'
import { mergeKeys } from '@/data/documents/mergeLists'
import { type QuestionSource, TestQuestion } from '@/materials/records/TestEditorView'

/*
 * Several tabs and devices can change the same exercise. An exercise consists of parts: its fields (see `FIELDS`) and
 * its questions. Each part is merged on its own, so that only changes of the same part compete:
 *
 * - `diffExercises` returns the parts that the user has edited.
 * - `mergeUnsavedChanges` merges two changes that are not saved yet, for example those of two tabs.
 * - `mergeWithStored` merges a change with the exercise on the server, just before it is sent.
 */

const FIELDS = ['name', 'description', 'topic', 'comment', 'wordsLimit'] as const

/** What users can edit in a quiz, a set of flashcards or an essay task. */
export interface ExerciseContent extends Partial<Record<(typeof FIELDS)[number], string | number>> {
  testQuestions?: readonly QuestionSource[]
}

/** An unsaved change of one part of an exercise. */
interface Edit {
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

/** Edits by part, which is identified by the name of the field or the id of the question. */
type Edits = Record<string, Edit>

/** An exercise as it is stored and sent. A deleted one contains only its id, `modifiedAt` and `isDeleted`. */
export interface ExerciseRecord extends ExerciseContent {
  _id?: string
  publicationId?: string
  modifiedAt?: number
  isDeleted?: true
  /** The changes that the server does not have yet. Without `edits`, the record replaces the stored exercise. */
  edits?: Edits
}

const getModificationTime = ({ modifiedAt = 0 }: ExerciseRecord): number => modifiedAt

const getQuestionId = ({ _id, question = '' }: QuestionSource): string => _id ?? question
const listQuestionIds = ({ testQuestions = [] }: ExerciseContent): string[] =>
  testQuestions.map(getQuestionId)

/** Returns the fields of an exercise by their names, and its questions by their ids. */
const getParts = (exercise: ExerciseContent): Record<string, unknown> => ({
  ...pick(exercise, [...FIELDS]),
  ...Object.fromEntries(
    (exercise.testQuestions ?? []).map((question) => [getQuestionId(question), question]),
  ),
})

/** Converts a part so that it can be compared. The server can return a question in another form than it was sent. */
function normalizePart(part: unknown): unknown {
  if (!part || typeof part !== 'object') return part ?? ''
  const { question, answers, image, audio } = new TestQuestion(part)
  return [question, answers, image ?? '', audio ?? '']
}
const isSamePart = (one: unknown, other: unknown): boolean =>
  isEqual(normalizePart(one), normalizePart(other))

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

/** Replaces the given parts of an exercise by those of `source`. A question that `source` does not have is deleted. */
function copyParts<T extends ExerciseRecord>(exercise: T, source: T, partsToCopy: readonly string[]): T {
  const sourceParts = getParts(source)
  const parts = {
    ...getParts(exercise),
    ...Object.fromEntries(partsToCopy.map((part) => [part, sourceParts[part]])),
  }
  const merged = { ...exercise, ...pick(parts, [...FIELDS]) }
  if (!source.testQuestions) return merged
  const questionIds = mergeKeys(listQuestionIds(exercise), listQuestionIds(source))
  const questions = questionIds.flatMap((id) => parts[id] ?? [])
  // No question is left if two devices have deleted different ones. The user could neither edit nor delete a test
  // without questions, so it keeps those of `source`.
  const testQuestions = questions.length ? questions : source.testQuestions
  return { ...merged, testQuestions, testQuestionsCount: testQuestions.length }
}

/**
 * Whether my version of a part is chosen, and not the other one. The later version is chosen, but a question that was
 * deleted in one of them stays deleted.
 */
const isMineChosen = (mine: unknown, myTime: number, other: unknown, otherTime: number): boolean =>
  mine === undefined || (other !== undefined && myTime >= otherTime)

/** Returns the versions of a part that the server can have if no other device has changed it. */
const listExpectedVersions = ({ before, sent = [] }: Edit): unknown[] => [before, ...sent]

/** Merges two edits of the same part. */
const mergeEdits = ({ before, sent = [], time }: Edit, later: Edit): Edit => ({
  before,
  sent: uniqWith([...sent, ...listExpectedVersions(later)], isSamePart),
  time: Math.max(time, later.time),
})

/** Merges two unsaved changes of the same exercise. They can come from two tabs. */
export function mergeUnsavedChanges<T extends ExerciseRecord>(other: T, mine: T): T {
  const [otherEdits, myEdits] = [other.edits, mine.edits]
  const modifiedAt = Math.max(getModificationTime(other), getModificationTime(mine))
  // One of them is a new or deleted exercise, so the later one replaces the stored exercise completely.
  if (!otherEdits || !myEdits)
    return { ...(getModificationTime(mine) < modifiedAt ? other : mine), edits: undefined }
  const [otherParts, myParts] = [getParts(other), getParts(mine)]
  const edits = { ...otherEdits, ...myEdits }
  const partsOfOther: string[] = []
  for (const [part, otherEdit] of Object.entries(otherEdits)) {
    const myEdit = myEdits[part]
    if (myEdit) edits[part] = mergeEdits(otherEdit, myEdit)
    if (!myEdit || !isMineChosen(myParts[part], myEdit.time, otherParts[part], otherEdit.time)) {
      partsOfOther.push(part)
    }
  }
  return { ...copyParts(mine, other, partsOfOther), modifiedAt, edits }
}

const isQuestionId = (part: string): boolean => !FIELDS.some((field) => field === part)

/**
 * Whether the server has stored a question of this device under another id. Then the question is missing under its own
 * id, but the same content is stored under an id that this device does not know.
 */
function hasReplacedIds(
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
function adoptStoredIds<T extends ExerciseContent>(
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

/**
 * Returns the exercise to save on the server. It contains the changes of this device, and those that other devices have
 * saved in the meantime.
 */
export function mergeWithStored<T extends ExerciseRecord>(stored: ExerciseRecord | undefined, unsaved: T): T {
  const { edits = {}, ...mine } = unsaved
  if (!stored) return mine as T
  const change = adoptStoredIds(unsaved, edits, stored)
  const areQuestionsEdited = Object.keys(edits).some(isQuestionId)
  // The edited questions cannot be found on the server by their ids, so this version replaces the stored one.
  if (areQuestionsEdited && hasReplacedIds(stored, change, edits)) return mine as T
  const [storedParts, myParts] = [getParts(stored), getParts(change)]
  const chosenParts: string[] = []
  for (const [part, edit] of Object.entries(edits)) {
    const storedPart = storedParts[part]
    const isChangedElsewhere = !listExpectedVersions(edit).some((version) => isSamePart(storedPart, version))
    if (
      !isChangedElsewhere ||
      isMineChosen(myParts[part], edit.time, storedPart, getModificationTime(stored))
    ) {
      chosenParts.push(part)
    }
  }
  /** The content on the server, with the other fields of the unsaved exercise, such as its id. */
  const storedVersion = { ...mine, ...pick(stored, [...FIELDS, 'testQuestions']) } as T
  const modifiedAt = Math.max(getModificationTime(change), getModificationTime(stored)) + 1
  return { ...copyParts(storedVersion, change, chosenParts), modifiedAt }
}
