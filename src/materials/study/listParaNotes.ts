import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { StudyState } from '@/materials/study/StudyState'

/** Returns all paragraph notes of a book in the form in which they are stored, including deleted ones. */
export const listParaNotes = ({ materials }: StudyState, bookId: string): StoredMaterial[] =>
  Object.values(materials[bookId]?.paragraphNotes ?? {})
    .flat()
    .map((note) => ({ ...note.createRawMaterial() }))
