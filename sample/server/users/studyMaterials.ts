import { mergeMaterials } from '@/data/documents/mergeMaterials'
import { createRefusal, type UserRequest } from '../rest/Controller'
import { asText } from '../rest/fields'
import type { Services } from '../Services'
import type { SampleState, StoredExercise, StudyMaterials } from '../state/SampleState'
import { studyMaterialParsers } from './studyMaterialParsers'

type Kind = 'essayTask' | 'test'

/** In characters: those of all books of one user, as they are written down with every change. */
const mostText = 4 * 1024 * 1024

export const storageFull = createRefusal('There is no room for more study materials.')

const ownMaterials = ({ studyMaterials }: SampleState, user: { id: string }): StudyMaterials[] =>
  studyMaterials.filter(({ userId }) => userId === user.id)

/** What a user has put between the paragraphs of a book. */
export const getStudyMaterials = (state: SampleState, user: { id: string }, bookId: string): StudyMaterials =>
  ownMaterials(state, user).find((materials) => materials.bookId === bookId) ?? {
    userId: user.id,
    bookId,
    comments: [],
    essayTask: [],
    test: [],
  }

/** Gives whether they found room. Whoever has too much can still take away. */
export function saveStudyMaterials(state: SampleState, changed: StudyMaterials): boolean {
  const { userId, bookId } = changed
  const known = getStudyMaterials(state, { id: userId }, bookId)
  const growth = JSON.stringify(changed).length - JSON.stringify(known).length
  const length = JSON.stringify(ownMaterials(state, { id: userId })).length
  if (growth > 0 && length + growth > mostText) return false
  state.studyMaterials = [...state.studyMaterials.filter((materials) => materials !== known), changed]
  return true
}

/** A device that has not seen a note cannot remove it. */
export function mergeParaNotes(
  state: SampleState,
  user: { id: string },
  bookId: string,
  sent: unknown,
): boolean {
  const materials = getStudyMaterials(state, user, bookId)
  const comments = mergeMaterials(materials.comments, studyMaterialParsers.comments(sent) ?? [])
  return saveStudyMaterials(state, { ...materials, comments })
}

const isLater = (exercise: StoredExercise | undefined, modifiedAt: number): boolean =>
  Number(exercise?.modifiedAt) > modifiedAt

/** A device that was offline sends late: what was changed after that stands. */
function putExercise(
  state: SampleState,
  materials: StudyMaterials,
  kind: Kind,
  exercise: StoredExercise,
): object {
  const place = materials[kind].findIndex(({ _id }) => _id === exercise._id)
  if (isLater(materials[kind][place], Number(exercise.modifiedAt))) return {}
  const exercises = place < 0 ? [...materials[kind], exercise] : materials[kind].with(place, exercise)
  return saveStudyMaterials(state, { ...materials, [kind]: exercises }) ? {} : storageFull
}

/** Essay tasks and tests come one by one; an id that another user has as well names another record. */
export function saveExercise(kind: Kind, { data, user }: UserRequest, { state }: Services): object {
  const sent = studyMaterialParsers[kind](data)
  if (!sent?._id || !sent.publicationId) return createRefusal('This does not belong to a book.')
  const exercise = { ...sent, modifiedAt: sent.modifiedAt || Date.now() }
  return putExercise(state, getStudyMaterials(state, user, sent.publicationId), kind, exercise)
}

/** The time of the deletion stays, so that no device brings back what it has changed before. */
export function deleteExercise(kind: Kind, { data, user }: UserRequest, { state }: Services): object {
  const deletion = {
    _id: asText(data.id),
    modifiedAt: Number(data.modifiedAt) || Date.now(),
    isDeleted: true,
  }
  ownMaterials(state, user)
    .filter((materials) => materials[kind].some(({ _id }) => _id === deletion._id))
    .forEach((materials) => putExercise(state, materials, kind, deletion))
  return {}
}

export function getTestQuestions({ data, user }: UserRequest, { state }: Services): object {
  const tests = ownMaterials(state, user).flatMap(({ test }) => test)
  const found = tests.find(({ _id }) => _id === data.id)
  return found ? { testQuestions: found.testQuestions } : {}
}
