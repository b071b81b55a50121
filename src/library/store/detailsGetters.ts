/*
 * Chooses how the details panel of a publication is filled, depending on the mode and the type.
 * The publication is looked up through the library store's own getter, and the matching factory
 * function builds the details. In the editor, information from the server, the set being edited
 * and the current user are added. An unsupported type is logged and gives undefined, whereas a
 * missing publication throws.
 */
import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/store'
import {
  PublicationDetailsFactory,
  type PublicationDetails,
} from '@/library/details/PublicationDetailsFactory'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import type { LibraryState } from '@/library/store/LibraryState'

const logger = getLogger('LibraryStore')

/**
 * Study guides, library sets and other types have no details for readers and end in the default
 * branch.
 */
function createReaderDetails(publication: PublicationRecord): PublicationDetails | undefined {
  switch (publication.type) {
    case 'Book':
      return PublicationDetailsFactory.createReadBookDetailsView(publication)
    case 'Compilation':
      return PublicationDetailsFactory.createReadCompilationDetailsView(publication)
    case 'Collection':
      return PublicationDetailsFactory.createReadCollectionDetailsView(publication)
    default:
      logger.error(`Unsupported type ${publication.type} for create ReadDetailsView`)
      return undefined
  }
}

function createEditorDetails(
  { library: { publicationInfo } }: LibraryState,
  store: ReadStore,
  publication: PublicationRecord,
): PublicationDetails | undefined {
  // The default for `bookId` keeps the lookup for study guides valid when a guide names no book.
  const { id, type, bookId = '' } = publication
  // Undefined until the page has been opened on which library sets are edited.
  const editedSet = (store as ReadStore<'LibrarySetViewStore'>).getters[
    'LibrarySetViewStore/getLibrarySetView'
  ]
  switch (type) {
    case 'Book':
      // Without information from the server, the details are built from the record and an empty
      // object.
      return PublicationDetailsFactory.createEditBookDetailsView(publication, publicationInfo.get(id) ?? {})
    // Collections have the same details in both modes.
    case 'Collection':
      return PublicationDetailsFactory.createReadCollectionDetailsView(publication)
    // The additional information is that of the book the guide belongs to, not of the guide
    // itself, and it may be undefined.
    case 'StudyGuide':
      return PublicationDetailsFactory.createStudyGuideDetailsView(
        publication,
        publicationInfo.get(bookId)?.book,
        store.getters['UserStore/getUserId'],
      )
    // The edited set is used only if it is the requested one. Otherwise unsaved values of one set
    // would appear in the panel of another. The comparison also fails when no set has been opened,
    // which leads to the empty object.
    case 'LibrarySet':
      return PublicationDetailsFactory.createLibrarySetViewDetailsView(
        publication,
        editedSet?.id === id ? editedSet : {},
        store.getters['UserStore/getUser'],
      )
    default:
      logger.error(`Unsupported type ${type} for create EditBookDetailsView`)
      return undefined
  }
}

/** The data for the details panel of a publication. */
export const detailsGetters = {
  /** Throws if the catalogue does not contain the publication. */
  getPublicationDetailsView:
    (state: LibraryState, store: ReadStore) =>
    ({ publicationId, mode }: { publicationId: string; mode: AppMode }): PublicationDetails | undefined => {
      const publication = store.getters['LibraryStore/getPublicationById'](publicationId)
      if (!publication) {
        const message = `Can't find publication by id ${publicationId} for publication details.`
        // The name lets a caller tell this error from others without parsing the message.
        throw Object.assign(new Error(message), { name: ErrorTypes.EMPTY_DATA })
      }
      if (mode === AppModes.READER) return createReaderDetails(publication)
      // Modes other than reader and editor give undefined without a log entry.
      return mode === AppModes.EDITOR ? createEditorDetails(state, store, publication) : undefined
    },

  /** Returns the initial details of a new syllabus or library set. */
  getDefaultPublicationDetailsView:
    (_state: LibraryState, store: ReadStore) =>
    ({
      publicationType,
      mode,
    }: {
      publicationType: PublicationType
      mode: AppMode
    }): PublicationDetails | undefined => {
      // Only editors create publications, so this is no error and is not logged.
      if (mode !== AppModes.EDITOR) return undefined
      if (publicationType === 'StudyCourse') {
        const userId = store.getters['UserStore/getUserId']
        // There is no record yet. The empty objects leave the factory with the user as its only
        // input, here an id, but the whole user for a library set.
        return PublicationDetailsFactory.createSyllabusDetailsView({}, {}, userId)
      }
      if (publicationType === 'LibrarySet') {
        const user = store.getters['UserStore/getUser']
        return PublicationDetailsFactory.createLibrarySetViewDetailsView({}, {}, user)
      }
      logger.error(`Unsupported type ${publicationType} for create default EditBookDetailsView`)
      return undefined
    },
}
