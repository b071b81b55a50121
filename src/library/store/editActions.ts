import type { ActionStore } from '@/core/store'
import type { catalogueEdits } from '@/library/store/catalogueEdits'
import type { LibraryState } from '@/library/store/LibraryState'

type EditActions = typeof catalogueEdits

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

type EditName = (typeof names)[number]

/** Creates an action that loads its code when it is called. Most users never edit the catalogue. */
const createLazyAction =
  (name: EditName) =>
  async (store: ActionStore<LibraryState>, payload: never): Promise<unknown> => {
    const { catalogueEdits } = await import('@/library/store/catalogueEdits')
    return catalogueEdits[name](store, payload)
  }

export const editActions = Object.fromEntries(names.map((name) => [name, createLazyAction(name)])) as Pick<
  EditActions,
  EditName
>
