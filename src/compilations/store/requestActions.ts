import { AssetsManager } from '@/assets/AssetsManager'
import type { ExcerptOrSection } from '@/compilations/items/ExcerptOrSection'
import { parseItems } from '@/compilations/items/parseItems'
import { type AppendRequest, compilationRequests } from '@/compilations/requests/compilationRequests'
import { sharedCopies } from '@/compilations/requests/sharedCopies'
import { toCompilationDocument } from '@/compilations/requests/toCompilationDocument'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import type { ItemKey } from '@/compilations/store/compilationGetters'
import { isCompilationOpen } from '@/compilations/store/isCompilationOpen'
import { AssetSources } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import type { ItemRecord } from '@/data/controllers/compilations/compilationItems'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { loadCompilation, loadCompilationItems } from '@/data/loadCompilation'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import type { CompilationSelection } from '@/reader/publication/CompilationSelection'

type Store = ActionStore<CompilationsState>

interface CompilationPayload {
  compilationId: string
}

interface AppendPayload extends CompilationPayload {
  /** The excerpts to add. */
  selection: CompilationSelection | CompilationSelection[]
  position?: number
  /** The id of the open book. */
  bookId?: string
  /** The types of files that are not updated on the device. By default, all are. */
  excludeAssetNames?: AssetType[]
}

const logger = getLogger('CompilationsStore')

const toItemRecord = ({ locator, ...excerpt }: CompilationSelection): ItemRecord => ({
  ...excerpt,
  locator: locator.serialize(),
})

/**
 * The actions for lists of compilations, popups and menus. Unlike `editActions`, they save each change immediately.
 *
 * An action that changes a compilation calls `scheduleRefresh` first, so that its shared copy is updated even if the
 * user closes the page while the change is being saved. After that, it dispatches `updateCompilation`, which updates
 * the shared copy without delay.
 */
export const requestActions = {
  /** Loads the list of compilations again, and copies it from the catalogue to this store. */
  async initCompilations(store: Store): Promise<void> {
    const managePublicationsState = ManagePublicationsStates.COMPILATIONS
    await store.dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: false })
    const searcher = new LibrarySearcher({ state: managePublicationsState })
    for (const record of store.getters['LibraryStore/searchPublications'](searcher)) {
      store.commit('CompilationsStore/setCompilation', toCompilationDocument(record))
    }
  },

  async create(
    _store: Store,
    data: { compilation: Partial<CompilationDocument>; selections?: ItemRecord[] },
  ): Promise<CompilationDocument> {
    GoogleAnalyticsUtils.trackEvent('Compilation', 'create')
    return compilationRequests.persistCompilation(data)
  },
  /** Deletes a compilation, its shared copy, and its files on the device. */
  async remove(store: Store, compilationId: string): Promise<void> {
    const removed = await loadCompilation(compilationId).catch(() => undefined)
    if (removed) await sharedCopies.scheduleWithdrawal(removed)
    try {
      await compilationRequests.removeCompilation(compilationId)
    } catch (error) {
      // Replaces the scheduled withdrawal. Without a connection, this does nothing, and the copy is withdrawn later:
      // the compilation may be deleted, because only the response was lost.
      await sharedCopies.scheduleRefresh(compilationId)
      throw error
    }
    void sharedCopies.withdraw(compilationId)
    const record = store.getters['LibraryStore/getPublicationById'](compilationId)
    if (record?.assetsSource === AssetSources.FS) {
      // The compilation is already deleted, so an error here must not stop the action.
      await store
        .dispatch('LibraryStore/deletePublication', { id: compilationId })
        .catch((error) => logger.error(`The files of ${compilationId} were not deleted: ${error}`))
    }
    store.commit('CompilationsStore/removeCompilation', compilationId)
  },
  async copy(store: Store, compilationId: string): Promise<void> {
    const coverFileName = store.getters['CompilationsStore/getRandomCoverFileName']()
    await compilationRequests.copyCompilation({ compilationId, coverFileName })
    await store.dispatch('CompilationsStore/initCompilations')
  },

  /** Adds nothing itself: opens the popup in which the user chooses a compilation for the selected text. */
  async addSelectionToCompilation(
    store: Store,
    data: { selection: CompilationSelection | CompilationSelection[] },
  ): Promise<void> {
    await store.dispatch('ManagePopupStore/openPopup', {
      name: PopupNames.ADD_TO_COMPILATION_POPUP,
      popupContext: { data },
    })
  },
  /** Does the same as `appendSelection`, but returns nothing. */
  async appendSelectionHandler(store: Store, payload: AppendPayload): Promise<void> {
    await store.dispatch('CompilationsStore/appendSelection', payload)
  },
  /** Adds excerpts at `position` or, if there is none, at the end. Returns the new items. */
  async appendSelection(
    store: Store,
    { selection, excludeAssetNames, ...target }: AppendPayload,
  ): Promise<ExcerptOrSection[]> {
    GoogleAnalyticsUtils.trackEvent('Compilation', 'addSelection')
    const { compilationId, position = -1 } = target
    const request: AppendRequest = { ...target, selection: [selection].flat().map(toItemRecord) }
    await sharedCopies.scheduleRefresh(compilationId)
    const selections = parseItems(await compilationRequests.appendSelection(request))
    if (isCompilationOpen(store, compilationId)) {
      if (position < 0) store.commit('CompilationsStore/addSelections', { selections })
      else store.commit('CompilationsStore/addSelectionsByPosition', { selections, position })
    }
    await store.dispatch('CompilationsStore/updateCompilation', { compilationId, excludeAssetNames })
    return selections
  },

  /** For administrators: makes a compilation a default one, which all users see, or an ordinary one again. */
  async changeDefaultCompilation(
    store: Store,
    change: CompilationPayload & { isDefault: boolean },
  ): Promise<void> {
    const { compilationId, isDefault } = change
    await sharedCopies.scheduleRefresh(compilationId)
    await compilationRequests.changeDefaultCompilation(change)
    store.commit('LibraryStore/updateCompilationIsDefault', { publicationId: compilationId, isDefault })
    await store.dispatch('CompilationsStore/updateCompilation', { compilationId })
  },
  /** Saves the new cover immediately. In edit mode, it is saved later, with the other changes. */
  async changeCompilationCover(
    store: Store,
    change: CompilationPayload & { coverFileName: string },
  ): Promise<void> {
    const { compilationId, coverFileName } = change
    if (store.state.isEditMode) {
      store.commit('CompilationsStore/updateMetaInfoCover', coverFileName)
      return
    }
    await sharedCopies.scheduleRefresh(compilationId)
    await compilationRequests.changeCompilationCover(change)
    store.commit('LibraryStore/updateCompilationCover', { publicationId: compilationId, coverFileName })
    await store.dispatch('CompilationsStore/updateCompilation', { compilationId })
  },

  /**
   * Updates everything that depends on a compilation after a change was saved: its shared copy, its files on the device
   * and the catalogue. Never rejects, because the change itself has succeeded.
   */
  async updateCompilation(
    store: Store,
    { compilationId, excludeAssetNames }: CompilationPayload & { excludeAssetNames?: AssetType[] },
  ): Promise<void> {
    void sharedCopies.refresh(compilationId)
    try {
      const view = await AssetsManager.getPublicationTrackingItemView(compilationId)
      await AssetsManager.destroyPublicationAssetState(compilationId)
      const wasDownloaded = view.isContentDownloaded && (view.isAudioDownloaded || !view.hasAudio)
      if (wasDownloaded) {
        await AssetsManager.updatePublication(compilationId, excludeAssetNames)
        await store.dispatch('PublicationStore/updatePublicationRelatedStores', compilationId)
      }
      // If only the text of a narrated compilation is downloaded, this updates its text.
      await store.dispatch('PublicationStore/autoUpdateBook', compilationId)
      await store.dispatch('CompilationsStore/initCompilations')
    } catch (error) {
      logger.error(`The change of ${compilationId} was saved, but is not shown everywhere: ${error}`)
    }
  },

  // The application does not use the actions below at present.
  /** Loads a compilation without its items. */
  async loadById(store: Store, compilationId: string): Promise<void> {
    store.commit('CompilationsStore/setCompilation', await loadCompilation(compilationId))
  },
  /** Loads the items of a compilation that is already in the store. */
  async loadSelectionsItems(store: Store, compilationId: string): Promise<void> {
    const ids = store.state.compilations[compilationId]?.items ?? []
    const selections = parseItems(await loadCompilationItems(ids))
    store.commit('CompilationsStore/setSelection', { selections })
  },
  async loadFullCompilationData(store: Store, compilationId: string): Promise<void> {
    await store.dispatch('CompilationsStore/loadById', compilationId)
    await store.dispatch('CompilationsStore/loadSelectionsItems', compilationId)
  },
  /** Adds a copy of an excerpt next to it. */
  async duplicateSelection(store: Store, { compilationId, paraId }: ItemKey): Promise<void> {
    const selection = store.getters['CompilationsStore/getCopySelectionQueryByParaId'](compilationId, paraId)
    if (!selection) throw new Error(`There is no excerpt at ${paraId}`)
    const position = store.getters['CompilationsStore/getNextSelectionIndex'](compilationId, paraId)
    await store.dispatch('CompilationsStore/appendSelection', { compilationId, selection, position })
  },
}
