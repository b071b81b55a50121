import type { ActionStore } from '@/core/store'
import type { catalogueEdits } from '@/library/store/catalogueEdits'
import type { LibraryState } from '@/library/store/LibraryState'

type Edits = typeof catalogueEdits

/** Few people edit the catalogue: what an edit does is loaded with the first one. */
const late = <Name extends keyof Edits>(name: Name): Edits[Name] =>
  (async (store: ActionStore<LibraryState>, payload: never) => {
    const { catalogueEdits } = await import('@/library/store/catalogueEdits')
    return catalogueEdits[name](store, payload)
  }) as Edits[Name]

export const editActions = {
  createReport: late('createReport'),
  persistPublicationAccessStatus: late('persistPublicationAccessStatus'),
  createSet: late('createSet'),
  createCopy: late('createCopy'),
  persistLibrarySet: late('persistLibrarySet'),
  pushChanges: late('pushChanges'),
  createStudyGuide: late('createStudyGuide'),
  createStudyGuideCopy: late('createStudyGuideCopy'),
  persistMaterialStatus: late('persistMaterialStatus'),
  persistDefaultStudyGuide: late('persistDefaultStudyGuide'),
  erasePublication: late('erasePublication'),
  actualizeSyllabus: late('actualizeSyllabus'),
  duplicateCompilation: late('duplicateCompilation'),
  deleteCompilation: late('deleteCompilation'),
}
