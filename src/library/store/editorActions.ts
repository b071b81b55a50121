import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import { withReadingTime } from '@/library/catalogue/assembleCatalogues'
import { editorRequests } from '@/library/loading/editorRequests'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { isCataloguedType } from '@/library/records/PublicationTableNames'
import type { EditedSyllabus } from '@/library/store/editorMutations'
import type { LibraryState } from '@/library/store/LibraryState'
import { listAccessStatusChanges } from '@/library/store/listAccessStatusChanges'

type Store = ActionStore<LibraryState>

/** The fields of a library set that an editor can change. */
export interface EditedLibrarySet {
  id: string
  name: string
  description: string
  readingTime: number
  publications: readonly { id: string }[]
}

const logger = getLogger('LibraryStore')

function getPublication(store: Store, id: string): PublicationRecord {
  const publication = store.getters['LibraryStore/getPublicationById'](id)
  if (!publication) throw new Error(`There is no publication ${id}`)
  return publication
}

/** The actions for editors. They save a change on the server first, and then show it in the catalogue. */
export const editorActions = {
  createReport: async (_store: Store, { filter }: { filter: object }): Promise<string> =>
    editorRequests.createReport({ filter }),

  /** Changes who can see a publication. This can also change its collection or, for a collection, its books. */
  async persistPublicationAccessStatus(
    store: Store,
    { publication, status }: { publication: PublicationRecord; status: VisibilityStatus },
  ): Promise<void> {
    const findPublication = store.getters['LibraryStore/getPublicationById']
    const current = findPublication(publication.id) ?? publication
    const items = listAccessStatusChanges(current, status, findPublication(current.collection ?? ''))
    const response = await editorRequests.persistPublicationAccessStatus(items)
    if (response?.message) {
      logger.error(`The server refused the access status: ${response.message}`)
      const text = 'Server error, the publication status was not changed'
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
      return
    }
    for (const { id: publicationId, status: publicationAccessStatus } of items) {
      store.commit('LibraryStore/updatePublicationAccessStatus', { publicationId, publicationAccessStatus })
    }
  },

  /** Creates a library set and returns its id. */
  async createSet(store: Store): Promise<string> {
    const rawLibrarySet = await editorRequests.createLibrarySet()
    store.commit('LibraryStore/addLibrarySet', { rawLibrarySet })
    return rawLibrarySet.id ?? ''
  },
  /** Creates a copy of a library set, in which an editor can work, and returns its id. */
  async createCopy(store: Store, { originalSetId }: { originalSetId: string }): Promise<string> {
    const rawLibrarySet = await editorRequests.createCopyLibrarySet(originalSetId)
    const { id: copyId = '' } = rawLibrarySet
    store.commit('LibraryStore/addLibrarySet', { rawLibrarySet })
    store.commit('LibraryStore/updatePublication', { pubId: originalSetId, attrs: { copyId } })
    return copyId
  },
  async persistLibrarySet(
    store: Store,
    { librarySetView }: { librarySetView: EditedLibrarySet },
  ): Promise<string> {
    const { id: pubId, name, description, readingTime, publications } = librarySetView
    const attrs = { name, description, readingTime, publicationIds: publications.map(({ id }) => id) }
    const { id } = await editorRequests.persistLibrarySet({ id: pubId, ...attrs })
    store.commit('LibraryStore/updatePublication', { pubId, attrs })
    return id
  },

  /** Transfers an editor's changes from the copy to the original library set or study guide, and removes the copy. */
  async pushChanges(store: Store, { publicationId }: { publicationId: string }): Promise<void> {
    const { type, copyId = '', studyGuideCopyId = '' } = getPublication(store, publicationId)
    if (type === 'LibrarySet') {
      const set = await editorRequests.pushChangesToOriginalLibrarySet(publicationId, copyId)
      const rawLibraryView = withReadingTime(set, store.state.library.books)
      store.commit('LibraryStore/removePublication', { publicationId: copyId, type })
      store.commit('LibraryStore/actualizeLibrarySet', { originalId: publicationId, rawLibraryView })
    } else if (type === 'StudyGuide') {
      const guide = await editorRequests.pushChangesToOriginalStudyGuide(publicationId, studyGuideCopyId)
      store.commit('LibraryStore/updateStudyGuide', { studyGuideId: publicationId, studyGuide: guide })
      store.commit('LibraryStore/removePublication', { publicationId: studyGuideCopyId, type })
    }
  },

  async createStudyGuide(
    store: Store,
    { publicationId }: { publicationId: string },
  ): Promise<{ studyGuideId: string }> {
    const rawStudyGuide = await editorRequests.createStudyGuide(publicationId)
    store.commit('LibraryStore/addStudyGuide', { rawStudyGuide })
    return { studyGuideId: rawStudyGuide._id ?? '' }
  },
  /** Creates a copy of a study guide, in which an editor can work, and returns its id. */
  async createStudyGuideCopy(store: Store, { studyGuideId }: { studyGuideId: string }): Promise<string> {
    const rawStudyGuide = await editorRequests.createStudyGuideCopy(studyGuideId)
    const { _id: studyGuideCopyId = '' } = rawStudyGuide
    store.commit('LibraryStore/addStudyGuide', { rawStudyGuide })
    store.commit('LibraryStore/updateStudyGuideCopyId', { studyGuideId, studyGuideCopyId })
    return studyGuideCopyId
  },

  /** Saves whether a study guide, a syllabus or a library set is a draft, published or unpublished. */
  async persistMaterialStatus(
    store: Store,
    { publicationId, status }: { publicationId: string; status: PublicationStatus },
  ): Promise<void> {
    const { type } = getPublication(store, publicationId)
    await editorRequests.persistMaterialStatus(publicationId, status, type)
    store.commit('LibraryStore/updatedMaterialStatus', { publicationId, status })
  },
  async persistDefaultStudyGuide(
    store: Store,
    { studyGuideId, publicationId }: { studyGuideId: string; publicationId: string },
  ): Promise<void> {
    await editorRequests.persistDefaultStudyGuide(publicationId, studyGuideId)
    const attrs = { defaultStudyGuideId: studyGuideId }
    store.commit('LibraryStore/updatePublication', { pubId: publicationId, attrs })
  },
  /** Deletes a publication on the server and removes it from the catalogue. */
  async erasePublication(store: Store, { publicationId }: { publicationId: string }): Promise<void> {
    const { type } = getPublication(store, publicationId)
    await editorRequests.erasePublication(publicationId, type)
    if (isCataloguedType(type)) store.commit('LibraryStore/removePublication', { publicationId, type })
  },

  /** Shows the changes of a syllabus, which `SyllabusStore` has already saved. */
  async actualizeSyllabus(store: Store, edit: { studyCourse: EditedSyllabus }): Promise<void> {
    store.commit('LibraryStore/actualizeSyllabus', edit)
  },

  // These two actions are not implemented, and not used. `CompilationsStore` copies and deletes compilations.
  async duplicateCompilation(_store: Store): Promise<void> {
    logger.error('Need implement duplicateCompilation')
  },
  async deleteCompilation(_store: Store): Promise<void> {
    logger.error('Need implement deleteCompilation')
  },
}
