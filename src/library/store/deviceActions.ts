import { AssetsManager } from '@/assets/AssetsManager'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import {
  isCataloguedType,
  PublicationTableNames,
  type CataloguedType,
} from '@/library/records/PublicationTableNames'
import { RelatedStudyGuides, type RelatedStudyGuidesMap } from '@/library/records/RelatedStudyGuides'
import type { LibraryState } from '@/library/store/LibraryState'
import { getDownloadStatus } from '@/library/store/getDownloadStatus'

type Store = ActionStore<LibraryState>

const logger = getLogger('LibraryStore')

const notOnDevice = {
  assetsSource: AssetSources.REMOTE,
  isContentDownloaded: false,
  isAudioDownloaded: false,
}

/**
 * Marks the publications of these types as not downloaded, except for `idsToKeep`. Loading the catalogue again is not
 * enough, because the records stay as they are if the sources return the same entries as before.
 */
function markAsNotOnDevice(
  store: Store,
  types: readonly CataloguedType[],
  source: AssetSource,
  idsToKeep: readonly string[],
): void {
  for (const type of types) {
    const records = [...store.state.library[PublicationTableNames[type]]]
    const deleted = records
      .flatMap((record) => [record, ...(record instanceof CollectionRecord ? record.items : [])])
      .filter(({ id, assetsSource }) => assetsSource === source && !idsToKeep.includes(id))
    for (const { id } of deleted) {
      store.commit('LibraryStore/updatePublication', { pubId: id, attrs: notOnDevice })
    }
  }
}

/**
 * The actions for downloads. The tables on the device contain the records of downloaded publications. These actions
 * delete different things:
 * - `deletePublication`: the downloaded files of a publication
 * - `removePublicationsFromSource`: all downloaded files, with their records on the device
 * - `removePublicationById`: only the record on the device
 * - `removePublication`: the record on the device and the one in the catalogue
 */
export const deviceActions = {
  /** Checks which files of the book are on the device, and updates its record in the catalogue and on the device. */
  async updatePublicationSource(store: Store, { bookId }: { bookId: string }): Promise<void> {
    const publication = store.getters['LibraryStore/getPublicationById'](bookId)
    const attrs = await getDownloadStatus(bookId, publication?.audio).catch((error: { type?: string }) => {
      // There are no files on the device, and the server cannot be reached.
      if (error.type === ErrorTypes.READ_FILE_MAP_ERROR) return notOnDevice
      throw error
    })
    store.commit('LibraryStore/updatePublication', { pubId: bookId, attrs })
    const updated = store.getters['LibraryStore/getPublicationById'](bookId)
    if (!updated) return
    if (attrs.isContentDownloaded) await store.dispatch('LibraryStore/savePublicationInDbStore', updated)
    else await store.dispatch('LibraryStore/removePublicationById', bookId)
  },

  /** Deletes the downloaded files of a publication. It stays in the catalogue. */
  async deletePublication(store: Store, { id }: { id: string }): Promise<void> {
    await AssetsManager.removePublication(id)
    await store.dispatch('LibraryStore/updatePublicationSource', { bookId: id })
  },

  /** Deletes all downloaded publications of these types, except for `excludes`. */
  async removePublicationsFromSource(
    store: Store,
    {
      source,
      pubTypes,
      excludes = {},
    }: {
      source: AssetSource
      pubTypes: readonly CataloguedType[]
      /** The ids of the publications to keep, by type. */
      excludes?: Partial<Record<CataloguedType, string[]>>
    },
  ): Promise<void> {
    const allIdsToKeep = Object.values(excludes).flat()
    // The publications whose download has started while the others were being deleted.
    const newDownloadIds = await AssetsManager.removeAll(source, allIdsToKeep)
    await Promise.all(
      pubTypes.map((type) => {
        const table = PublicationTableNames[type]
        const idsToKeep = excludes[type]
        return idsToKeep
          ? LibraryStoreService.clearTable(table, source, idsToKeep)
          : LibraryStoreService.removeTable(table)
      }),
    )
    markAsNotOnDevice(store, pubTypes, source, allIdsToKeep)
    await Promise.allSettled(
      newDownloadIds.map((bookId) => store.dispatch('LibraryStore/updatePublicationSource', { bookId })),
    )
    // The catalogue can contain publications that only the device had. They disappear when it is loaded again.
    for (const managePublicationsState of store.getters['LibraryStore/getInitializedStates']) {
      void store.dispatch('LibraryStore/reinitState', { managePublicationsState })
    }
  },

  /** Removes a publication from the catalogue and from the tables on the device. */
  async removePublication(
    store: Store,
    {
      publicationId,
      managePublicationsState,
    }: { publicationId: string; managePublicationsState: ManagePublicationsState },
  ): Promise<void> {
    const publication = store.getters['LibraryStore/getPublicationById'](publicationId)
    if (!isCataloguedType(publication?.type)) return
    if (publication.assetsSource === AssetSources.FS) {
      await store.dispatch('LibraryStore/removePublicationById', publicationId)
    }
    store.commit('LibraryStore/removePublication', { publicationId, type: publication.type })
    await store.dispatch('LibraryStore/reinitState', { managePublicationsState })
  },

  /**
   * Deletes the record of the publication on the device. For a book in a collection, updates the record of the
   * collection.
   */
  async removePublicationById(store: Store, id: string): Promise<void> {
    const publication = store.getters['LibraryStore/getPublicationById'](id)
    if (!isCataloguedType(publication?.type)) return
    if (publication.collection) {
      store.commit('LibraryStore/updatePublication', { pubId: id, attrs: notOnDevice })
      // Saves the collection, which contains the changed book.
      await store.dispatch('LibraryStore/savePublicationInDbStore', publication)
    } else await LibraryStoreService.removePublicationById(PublicationTableNames[publication.type], id)
  },

  /** Saves the record on the device. For a book in a collection, saves the record of the collection. */
  async savePublicationInDbStore(store: Store, publication: PublicationRecord): Promise<null> {
    const collection = store.getters['LibraryStore/getPublicationById'](publication.collection ?? '')
    const row = (collection ?? publication).toParsedJson()
    if (isCataloguedType(row.type)) {
      await LibraryStoreService.savePublicationData(PublicationTableNames[row.type], row)
    }
    return null
  },

  async saveRelatedStudyGuidesInDbStore(
    _store: Store,
    { relatedStudyGuides }: { relatedStudyGuides: RelatedStudyGuidesMap },
  ): Promise<void> {
    const id = PublicationTableNames.RELATED_STUDYGUIDES
    const row = new RelatedStudyGuides(id, relatedStudyGuides).toParsedJson()
    await LibraryStoreService.savePublicationData(id, row).catch((error) => logger.error(error))
  },

  /** Updates a book with the data from its file "meta.json", after the user has opened it. */
  async actualizeBook(
    store: Store,
    payload: { publicationId: string; meta: PublicationMeta },
  ): Promise<void> {
    store.commit('LibraryStore/actualizeBook', payload)
    const publication = store.getters['LibraryStore/getPublicationById'](payload.publicationId)
    if (publication) await store.dispatch('LibraryStore/savePublicationInDbStore', publication)
  },
}
