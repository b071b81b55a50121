import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { StudyState } from '@/materials/study/StudyState'

/** All notes of a book as they are stored, deleted ones included. */
export const listParaNotes = ({ materials }: StudyState, bookId: string): StoredMaterial[] =>
  Object.values(materials[bookId]?.paragraphNotes ?? {})
    .flat()
    .map((note) => ({ ...note.createRawMaterial() }))
