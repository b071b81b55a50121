import { isEqual, mapValues, partition, pick, uniqWith } from 'es-toolkit'
import { mergeKeys } from '@/data/documents/mergeLists'
import { type QuestionSource, TestQuestion } from '@/materials/records/TestEditorView'

const FIELDS = ['name', 'description', 'topic', 'comment', 'wordsLimit'] as const

/** What somebody writes in a quiz, a deck or a writing task. */
export interface ExerciseContent extends Partial<Record<(typeof FIELDS)[number], string | number>> {
  testQuestions?: readonly QuestionSource[]
}

interface Edit {
  /** As it was before. */
  before?: unknown
  /** What was made of it since then, which the server may have by now. */
  sent?: unknown[]
  /** When it was changed last. */
  time: number
}

/** By field, and by the id of a question. */
type Edits = Record<string, Edit>

/** As it is stored and sent; of one that is deleted nothing else is left. */
export interface ExerciseRecord extends ExerciseContent {
  _id?: string
  publicationId?: string
  modifiedAt?: number
  isDeleted?: true
  /** What the server does not have yet. Without them the exercise takes the place of the stored one. */
  edits?: Edits
}

const timeOf = ({ modifiedAt = 0 }: ExerciseRecord): number => modifiedAt

const idOf = ({ _id, question = '' }: QuestionSource): string => _id ?? question
const idsOf = ({ testQuestions = [] }: ExerciseContent): string[] => testQuestions.map(idOf)

const partsOf = (exercise: ExerciseContent): Record<string, unknown> => ({
  ...pick(exercise, [...FIELDS]),
  ...Object.fromEntries((exercise.testQuestions ?? []).map((question) => [idOf(question), question])),
})

/** A server may give a question back in another form. */
function readPart(part: unknown): unknown {
  if (!part || typeof part !== 'object') return part ?? ''
  const { question, answers, image, audio } = new TestQuestion(part)
  return [question, answers, image ?? '', audio ?? '']
}
const isSame = (one: unknown, other: unknown): boolean => isEqual(readPart(one), readPart(other))

export function diffExercises(before: ExerciseContent, now: ExerciseRecord): Edits {
  const [old, own] = [partsOf(before), partsOf(now)]
  const changed = Object.keys({ ...old, ...own }).filter((part) => !isSame(old[part], own[part]))
  return Object.fromEntries(changed.map((part) => [part, { before: old[part], time: timeOf(now) }]))
}

/** The exercise with these parts of the change. */
function take<T extends ExerciseRecord>(exercise: T, change: T, taken: readonly string[]): T {
  const own = partsOf(change)
  const parts = { ...partsOf(exercise), ...Object.fromEntries(taken.map((part) => [part, own[part]])) }
  const joined = { ...exercise, ...pick(parts, [...FIELDS]) }
  if (!change.testQuestions) return joined
  const left = mergeKeys(idsOf(exercise), idsOf(change)).flatMap((id) => parts[id] ?? [])
  // Without a question a test could be neither opened nor deleted.
  const testQuestions = left.length ? left : change.testQuestions
  return { ...joined, testQuestions, testQuestionsCount: testQuestions.length }
}

/** Of what two sides have changed the later state stands, but a question that either has deleted stays so. */
const isStanding = (own: unknown, time: number, other: unknown, otherTime: number): boolean =>
  own === undefined || (other !== undefined && time >= otherTime)

/** Any of them on the server is no change by somebody else. */
const listValues = ({ before, sent = [] }: Edit): unknown[] => [before, ...sent]

const joinEdits = ({ before, sent = [], time }: Edit, later: Edit): Edit => ({
  before,
  sent: uniqWith([...sent, ...listValues(later)], isSame),
  time: Math.max(time, later.time),
})

/** Two changes of one exercise that wait for the server. */
export function mergeUnsentChanges<T extends ExerciseRecord>(known: T, mine: T): T {
  const [edits, ownEdits] = [known.edits, mine.edits]
  const modifiedAt = Math.max(timeOf(known), timeOf(mine))
  if (!edits || !ownEdits) return { ...(timeOf(mine) < modifiedAt ? known : mine), edits: undefined }
  const [theirs, own] = [partsOf(known), partsOf(mine)]
  const joined = { ...edits, ...ownEdits }
  const taken = Object.entries(edits).flatMap(([part, edit]) => {
    const ownEdit = ownEdits[part]
    joined[part] = ownEdit ? joinEdits(edit, ownEdit) : edit
    return ownEdit && isStanding(own[part], ownEdit.time, theirs[part], edit.time) ? [] : part
  })
  return { ...take(mine, known, taken), modifiedAt, edits: joined }
}

const isQuestion = (part: string): boolean => !FIELDS.some((field) => field === part)

/** Whether the server has given ids of its own to questions that come from here: a changed one is not found there. */
function hasOtherIds(
  { testQuestions = [] }: ExerciseContent,
  change: ExerciseContent,
  edits: Edits,
): boolean {
  if (!Object.keys(edits).some(isQuestion)) return false
  const ids = testQuestions.map(idOf)
  const known = Object.entries({ ...partsOf(change), ...mapValues(edits, listValues) })
  const missing = known.flatMap(([part, value]) => (ids.includes(part) ? [] : value))
  const added = testQuestions.filter((question) => known.every(([part]) => part !== idOf(question)))
  return added.some((question) => missing.some((value) => isSame(value, question)))
}

/**
 * A server that knows some questions by their ids from here has the others under ids of its own, or another device has
 * typed them anew: unchanged ones take those ids.
 */
function withStoredIds<T extends ExerciseContent>(
  change: T,
  edits: Edits,
  { testQuestions = [] }: ExerciseContent,
): T {
  const changed = Object.keys(edits)
  const known = [...idsOf(change), ...changed]
  const [kept, added] = partition(testQuestions, (question) => known.includes(idOf(question)))
  if (!kept.length) return change
  const settled = [...kept.map(idOf), ...changed]
  const findStored = (question: QuestionSource): QuestionSource =>
    (!settled.includes(idOf(question)) && added.find((other) => isSame(other, question))) || question
  return { ...change, testQuestions: change.testQuestions?.map(findStored) }
}

/** The change as it goes to the server, with what others have stored there meanwhile. */
export function mergeWithStored<T extends ExerciseRecord>(stored: ExerciseRecord | undefined, sent: T): T {
  const { edits = {}, ...mine } = sent
  if (!stored) return mine as T
  const change = withStoredIds(sent, edits, stored)
  if (hasOtherIds(stored, change, edits)) return mine as T
  const [theirs, own] = [partsOf(stored), partsOf(change)]
  const taken = Object.entries(edits).flatMap(([part, edit]) =>
    listValues(edit).some((value) => isSame(theirs[part], value)) ||
    isStanding(own[part], edit.time, theirs[part], timeOf(stored))
      ? part
      : [],
  )
  const exercise = { ...mine, ...pick(stored, [...FIELDS, 'testQuestions']) } as T
  return { ...take(exercise, change, taken), modifiedAt: Math.max(timeOf(change), timeOf(stored)) + 1 }
}
