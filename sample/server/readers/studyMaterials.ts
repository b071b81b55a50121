import { joinMaterials } from '@/data/documents/joinMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { refusal, type UserRequest } from '../rest/Controller'
import { textOf } from '../rest/fields'
import type { Services } from '../Services'
import type { SampleState, StoredExercise, StudyMaterials } from '../state/SampleState'

type Kind = 'essayTask' | 'test'

const ownMaterials = ({ studyMaterials }: SampleState, user: { id: string }): StudyMaterials[] =>
  studyMaterials.filter(({ userId }) => userId === user.id)

/** What a user has put between the paragraphs of a book. */
export function studyMaterialsOf(state: SampleState, user: { id: string }, bookId: string): StudyMaterials {
  const known = ownMaterials(state, user).find((materials) => materials.bookId === bookId)
  if (known) return known
  const materials = { userId: user.id, bookId, comments: [], essayTask: [], test: [] }
  state.studyMaterials.push(materials)
  return materials
}

/** A device that has not seen a note cannot remove it. */
export function joinParaNotes(
  state: SampleState,
  user: { id: string },
  bookId: string,
  notes: StoredMaterial[],
): void {
  const materials = studyMaterialsOf(state, user, bookId)
  materials.comments = joinMaterials(materials.comments, notes)
}

const isLater = (exercise: StoredExercise | undefined, modifiedAt: number): boolean =>
  Number(exercise?.modifiedAt) > modifiedAt

/** A device that was offline sends late: what was changed after that stands. */
function putExercise(materials: StudyMaterials, kind: Kind, exercise: StoredExercise): void {
  const others = materials[kind].filter(({ _id }) => _id !== exercise._id)
  const place = materials[kind].findIndex(({ _id }) => _id === exercise._id)
  if (isLater(materials[kind][place], Number(exercise.modifiedAt))) return
  materials[kind] = place < 0 ? [...others, exercise] : others.toSpliced(place, 0, exercise)
}

/** Essay tasks and tests come one by one; an id that another user has as well names another record. */
export function persistExercise(kind: Kind, { data, user }: UserRequest, { state }: Services): object {
  const [_id, bookId] = [textOf(data._id), textOf(data.publicationId)]
  if (!_id || !bookId) return refusal('This belongs to no book.')
  const modifiedAt = Number(data.modifiedAt) || Date.now()
  putExercise(studyMaterialsOf(state, user, bookId), kind, { ...data, _id, modifiedAt })
  return {}
}

/** The time of the deletion stays, so that no device brings back what it has changed before. */
export function removeExercise(kind: Kind, { data, user }: UserRequest, { state }: Services): object {
  const deletion = {
    _id: textOf(data.id),
    modifiedAt: Number(data.modifiedAt) || Date.now(),
    isDeleted: true,
  }
  ownMaterials(state, user)
    .filter((materials) => materials[kind].some(({ _id }) => _id === deletion._id))
    .forEach((materials) => putExercise(materials, kind, deletion))
  return {}
}

export function readTestQuestions({ data, user }: UserRequest, { state }: Services): object {
  const tests = ownMaterials(state, user).flatMap(({ test }) => test)
  const found = tests.find(({ _id }) => _id === data.id)
  return found ? { testQuestions: found.testQuestions } : {}
}
