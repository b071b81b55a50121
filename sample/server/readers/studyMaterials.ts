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

/** Essay tasks and tests come one by one; an id that another user has as well names another record. */
export function persistExercise(kind: Kind, { data, user }: UserRequest, { state }: Services): object {
  const [_id, bookId] = [textOf(data._id), textOf(data.publicationId)]
  if (!_id || !bookId) return refusal('This belongs to no book.')
  const materials = studyMaterialsOf(state, user, bookId)
  const exercise: StoredExercise = { ...data, _id }
  const isKnown = materials[kind].some((other) => other._id === _id)
  materials[kind] = isKnown
    ? materials[kind].map((other) => (other._id === _id ? exercise : other))
    : [...materials[kind], exercise]
  return {}
}

export function removeExercise(kind: Kind, { data, user }: UserRequest, { state }: Services): object {
  for (const materials of ownMaterials(state, user)) {
    materials[kind] = materials[kind].filter(({ _id }) => _id !== data.id)
  }
  return {}
}

export function readTestQuestions({ data, user }: UserRequest, { state }: Services): object {
  const tests = ownMaterials(state, user).flatMap(({ test }) => test)
  const found = tests.find(({ _id }) => _id === data.id)
  return found ? { testQuestions: found.testQuestions } : {}
}
