import { mergeMaterials } from '@/data/documents/mergeMaterials'
import { createRefusal, type UserRequest } from '../rest/Controller'
import { asText } from '../rest/fields'
import type { Services } from '../Services'
import type { SampleState, StoredExercise, StudyMaterials } from '../state/SampleState'
import { studyMaterialParsers } from './studyMaterialParsers'

type ExerciseKind = 'essayTask' | 'test'

/**
 * The limit for the materials that a user has in all books, in characters of JSON. All of them are written to the
 * disk with each change.
 */
const maxTotalLength = 4 * 1024 * 1024

export const storageFullRefusal = createRefusal('There is no room for more study materials.')

const listStudyMaterials = ({ studyMaterials }: SampleState, userId: string): StudyMaterials[] =>
  studyMaterials.filter((materials) => materials.userId === userId)

/** Returns the notes and exercises that a user has added to a book. */
export const getStudyMaterials = (state: SampleState, userId: string, bookId: string): StudyMaterials =>
  listStudyMaterials(state, userId).find((materials) => materials.bookId === bookId) ?? {
    userId,
    bookId,
    comments: [],
    essayTask: [],
    test: [],
  }

/**
 * Saves the user's materials for one book. Returns false if there is no room. Changes that make the materials shorter
 * are always possible.
 */
export function saveStudyMaterials(state: SampleState, changed: StudyMaterials): boolean {
  const { userId, bookId } = changed
  const previous = getStudyMaterials(state, userId, bookId)
  const growth = JSON.stringify(changed).length - JSON.stringify(previous).length
  const totalLength = JSON.stringify(listStudyMaterials(state, userId)).length
  if (growth > 0 && totalLength + growth > maxTotalLength) return false
  state.studyMaterials = [...state.studyMaterials.filter((materials) => materials !== previous), changed]
  return true
}

/**
 * Adds and updates paragraph notes. Notes that are not in `sentNotes` stay, because the device may not know them yet.
 * Returns false if there is no room.
 */
export function mergeParaNotes(
  state: SampleState,
  userId: string,
  bookId: string,
  sentNotes: unknown,
): boolean {
  const materials = getStudyMaterials(state, userId, bookId)
  const comments = mergeMaterials(materials.comments, studyMaterialParsers.comments(sentNotes) ?? [])
  return saveStudyMaterials(state, { ...materials, comments })
}

/**
 * Adds or replaces an exercise. Does nothing if the stored exercise is newer, because a device that was offline sends
 * its changes late.
 */
function saveExerciseIfNewer(
  state: SampleState,
  materials: StudyMaterials,
  kind: ExerciseKind,
  exercise: StoredExercise,
): object {
  const index = materials[kind].findIndex(({ _id }) => _id === exercise._id)
  const stored = materials[kind][index]
  if (Number(stored?.modifiedAt) > Number(exercise.modifiedAt)) return {}
  const exercises = stored ? materials[kind].with(index, exercise) : [...materials[kind], exercise]
  const isSaved = saveStudyMaterials(state, { ...materials, [kind]: exercises })
  return isSaved ? {} : storageFullRefusal
}

export function saveExercise(kind: ExerciseKind, { data, user }: UserRequest, { state }: Services): object {
  const sent = studyMaterialParsers[kind](data)
  if (!sent?._id || !sent.publicationId) {
    return createRefusal('An id and a publication id are required.')
  }
  const exercise = { ...sent, modifiedAt: sent.modifiedAt || Date.now() }
  return saveExerciseIfNewer(state, getStudyMaterials(state, user.id, sent.publicationId), kind, exercise)
}

/**
 * Deletes an exercise, but keeps its id and the time of the deletion. Otherwise, a device could restore the exercise by
 * sending an older change.
 */
export function deleteExercise(kind: ExerciseKind, { data, user }: UserRequest, { state }: Services): object {
  const deletion = {
    _id: asText(data.id),
    modifiedAt: Number(data.modifiedAt) || Date.now(),
    isDeleted: true,
  }
  listStudyMaterials(state, user.id)
    .filter((materials) => materials[kind].some(({ _id }) => _id === deletion._id))
    .forEach((materials) => saveExerciseIfNewer(state, materials, kind, deletion))
  return {}
}

export function getTestQuestions({ data, user }: UserRequest, { state }: Services): object {
  const tests = listStudyMaterials(state, user.id).flatMap(({ test }) => test)
  const found = tests.find(({ _id }) => _id === data.id)
  return found ? { testQuestions: found.testQuestions } : {}
}
