import type { ActionStore } from '@/core/store'
import type { catalogueEdits } from '@/library/store/catalogueEdits'
import type { LibraryState } from '@/library/store/LibraryState'

type Edits = typeof catalogueEdits

const names = [
  'createReport',
  'persistPublicationAccessStatus',
  'createSet',
  'createCopy',
  'persistLibrarySet',
  'pushChanges',
  'createStudyGuide',
  'createStudyGuideCopy',
  'persistMaterialStatus',
  'persistDefaultStudyGuide',
  'erasePublication',
  'actualizeSyllabus',
  'duplicateCompilation',
  'deleteCompilation',
] as const

type Name = (typeof names)[number]

/** Few people edit the catalogue: what an edit does is loaded with the first one. */
const late =
  (name: Name) =>
  async (store: ActionStore<LibraryState>, payload: never): Promise<unknown> => {
    const { catalogueEdits } = await import('@/library/store/catalogueEdits')
    return catalogueEdits[name](store, payload)
  }

export const editActions = Object.fromEntries(names.map((name) => [name, late(name)])) as Pick<Edits, Name>
