import type { ActionStore } from '@/core/store'
import type { editorActions } from '@/library/store/editorActions'
import type { LibraryState } from '@/library/store/LibraryState'

type EditorActions = typeof editorActions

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

type ActionName = (typeof names)[number]

/**
 * Creates an action that loads the code of the editor's action when it is called. Most users never edit the catalogue.
 */
const createLazyAction =
  (name: ActionName) =>
  async (store: ActionStore<LibraryState>, payload: never): Promise<unknown> => {
    const { editorActions } = await import('@/library/store/editorActions')
    return editorActions[name](store, payload)
  }

/** The actions of `editorActions`, as the store registers them. */
export const lazyEditorActions = Object.fromEntries(
  names.map((name) => [name, createLazyAction(name)]),
) as Pick<EditorActions, ActionName>
