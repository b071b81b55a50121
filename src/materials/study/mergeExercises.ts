import { pick } from 'es-toolkit'
import {
  type ExerciseRecord,
  getModificationTime,
  listExpectedVersions,
  mergeEdits,
} from '@/materials/study/exerciseEdits'
import { copyParts, FIELDS, getParts, isQuestionId, isSamePart } from '@/materials/study/exerciseParts'
import { adoptStoredIds, hasReplacedIds } from '@/materials/study/storedQuestionIds'

/*
 * Several tabs and devices can change the same exercise. An exercise consists of parts: fields such as its name, and
 * its questions. Each part is merged on its own, so that only changes of the same part compete:
 *
 * - `diffExercises` (in `exerciseEdits.ts`) returns the parts that the user has edited.
 * - `mergeUnsavedChanges` merges two changes that are not saved yet, for example those of two tabs.
 * - `mergeWithStored` merges a change with the exercise on the server, just before it is sent.
 *
 * For example, one device renames a quiz, while another one changes its first question. The merged quiz has the new
 * name and the changed question. If both devices rename the quiz, the later name is chosen.
 *
 * A new or deleted exercise has no `edits`. It is not merged, but replaces the stored exercise completely.
 */

/**
 * Whether my version of a part is chosen, and not the other one. The later version is chosen, but a question that was
 * deleted in one of them stays deleted.
 */
const isMineChosen = (mine: unknown, myTime: number, other: unknown, otherTime: number): boolean =>
  mine === undefined || (other !== undefined && myTime >= otherTime)

/** Merges two unsaved changes of the same exercise. They can come from two tabs. */
export function mergeUnsavedChanges<T extends ExerciseRecord>(other: T, mine: T): T {
  const [otherEdits, myEdits] = [other.edits, mine.edits]
  const modifiedAt = Math.max(getModificationTime(other), getModificationTime(mine))
  const isOneNewOrDeleted = !otherEdits || !myEdits
  if (isOneNewOrDeleted) {
    const later = getModificationTime(mine) < modifiedAt ? other : mine
    return { ...later, edits: undefined }
  }
  const [otherParts, myParts] = [getParts(other), getParts(mine)]
  const edits = { ...otherEdits, ...myEdits }
  /** The result is my version, but with these parts from the other one. */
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

/**
 * Returns the exercise to save on the server. It contains the changes of this device, and those that other devices have
 * saved in the meantime. Without `edits`, the unsaved exercise replaces the stored one completely.
 */
export function mergeWithStored<T extends ExerciseRecord>(stored: ExerciseRecord | undefined, unsaved: T): T {
  const { edits, ...mine } = unsaved
  if (!stored || !edits) return mine as T
  const change = adoptStoredIds(unsaved, edits, stored)
  const areQuestionsEdited = Object.keys(edits).some(isQuestionId)
  // The edited questions cannot be found on the server by their ids, so this version replaces the stored one.
  if (areQuestionsEdited && hasReplacedIds(stored, change, edits)) return mine as T
  const [storedParts, myParts] = [getParts(stored), getParts(change)]
  /** The result is the stored version, but with these parts from mine. */
  const partsOfMine: string[] = []
  for (const [part, edit] of Object.entries(edits)) {
    const storedPart = storedParts[part]
    const isChangedElsewhere = !listExpectedVersions(edit).some((version) => isSamePart(storedPart, version))
    if (
      !isChangedElsewhere ||
      isMineChosen(myParts[part], edit.time, storedPart, getModificationTime(stored))
    ) {
      partsOfMine.push(part)
    }
  }
  /** The content on the server, with the other fields of the unsaved exercise, such as its id. */
  const storedVersion = { ...mine, ...pick(stored, [...FIELDS, 'testQuestions']) } as T
  // The merged exercise is newer than both.
  const modifiedAt = Math.max(getModificationTime(change), getModificationTime(stored)) + 1
  return { ...copyParts(storedVersion, change, partsOfMine), modifiedAt }
}
