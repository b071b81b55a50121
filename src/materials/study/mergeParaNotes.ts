import { getChangeTime, mergeWithStoredMaterials } from '@/data/documents/mergeMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'

/**
 * Adds the times that are needed to merge the text and the position separately. The server stores only one time for the
 * whole note. A deleted note gets none, because it may have no text that could replace another one.
 */
function addMissingFieldTimes(note: StoredMaterial): StoredMaterial {
  const time = getChangeTime(note)
  if (note.fieldTimes || note.isDeleted || time === undefined) return note
  return { ...note, fieldTimes: { note: time, position: time } }
}

/**
 * Merges the paragraph notes of this device with the stored ones. If one editor has moved a note and another one has
 * changed its text, the merged note has both changes.
 */
export const mergeParaNotes = (
  changed: readonly StoredMaterial[],
  stored: readonly StoredMaterial[],
): StoredMaterial[] =>
  mergeWithStoredMaterials(changed.map(addMissingFieldTimes), stored.map(addMissingFieldTimes))

/** Whether the last change of a note was a new position, and not a new text. */
export const isOnlyMoved = ({ fieldTimes, isDeleted }: StoredMaterial): boolean =>
  !isDeleted && (fieldTimes?.position ?? 0) > (fieldTimes?.note ?? 0)
