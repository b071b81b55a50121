import { isEqual, uniq } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import {
  ManagePublicationsStates,
  type ManagePublicationsState,
} from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { repeatEvery } from '@/core/utilities/repeatEvery'
import { localize } from '@/i18n/LocalizationService'
import { assembleCatalogues } from '@/library/catalogue/assembleCatalogues'
import { getTypesForViewMode } from '@/library/catalogue/getTypesForViewMode'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import type { LoadErrorHandler, SourceData } from '@/library/loading/SourceData'
import { PublicationTableNames, type CataloguedType } from '@/library/records/PublicationTableNames'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import type { RelatedStudyGuidesMap } from '@/library/records/RelatedStudyGuides'
import type { LibraryState } from '@/library/store/LibraryState'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type Store = ActionStore<LibraryState>

interface TypesRequest {
  publicationsTypes: readonly CataloguedType[]
  forceRemote?: boolean
}

interface ViewModeRequest {
  managePublicationsState: ManagePublicationsState
  forceRemote?: boolean
}

const logger = getLogger('LibraryStore')

/** Returns a function that logs the error and shows it to the user. */
const createErrorHandler =
  (store: Store, source: AssetSource): LoadErrorHandler =>
  (error, messageKey) => {
    logger.error(error)
    // The empty library page shows the error itself, with a button to try again.
    if (source === AssetSources.REMOTE && !store.state.library.books.size) return
    const text = localize(messageKey)
    const reload = { clickLabel: 'Reload', clickHandler: () => location.reload() }
    const toaster = source === AssetSources.REMOTE ? { text, ...reload } : { text }
    void store.dispatch('ManagePopupStore/openErrorToaster', toaster)
  }

/** Lets the browser render between two steps that handle thousands of records. */
const yieldToBrowser = (): Promise<void> => PromiseUtils.wait(0)

/** Returns the related study guides of the last source that has any, or undefined if they have not changed. */
function findNewStudyGuides(sources: readonly SourceData[], current: RelatedStudyGuidesMap) {
  const { relatedStudyGuides } =
    sources.findLast((source) => Object.keys(source.relatedStudyGuides ?? {}).length) ?? {}
  return isEqual(relatedStudyGuides, current) ? undefined : relatedStudyGuides
}

/** Saves on the device what a load has changed in the catalogue. */
async function saveChangesOnDevice(
  store: Store,
  updatedCollections: readonly PublicationRecord[],
  relatedStudyGuides: RelatedStudyGuidesMap | undefined,
): Promise<void> {
  if (relatedStudyGuides) {
    await store.dispatch('LibraryStore/saveRelatedStudyGuidesInDbStore', { relatedStudyGuides })
  }
  await Promise.all(
    updatedCollections.map((collection) =>
      store.dispatch('LibraryStore/savePublicationInDbStore', collection),
    ),
  )
}

/**
 * Loads all failed library view modes again as soon as the device is online. They share one listener, so a second call
 * changes nothing.
 */
function retryWhenOnline(store: Store): void {
  const id = 'LibraryStore'
  const notifyFn = (isOnline: boolean): void => {
    if (!isOnline) return
    OnlineStatusMonitor.unregister(id)
    for (const managePublicationsState of store.state.loadTracker.failedModes) {
      void store.dispatch('LibraryStore/initState', { managePublicationsState })
    }
  }
  OnlineStatusMonitor.register({ id, notifyFn })
}

/**
 * The actions that load the catalogue from the device and the server, and keep it up to date. A page loads the library
 * view mode that it needs with `initState`. All actions that load publications use `initStateByPublicationTypes` in the
 * end.
 */
export const loadActions = {
  /**
   * Loads a library view mode once. A call during the first load waits for the same load. Unlike
   * `initStateByPublicationTypes`, returns null even if the load has failed. A failed load is repeated later.
   */
  async initState(
    store: Store,
    { managePublicationsState: mode, forceRemote }: ViewModeRequest,
  ): Promise<null> {
    const { loadTracker, managePublicationsInitStates } = store.state
    if (managePublicationsInitStates[mode]) return (await loadTracker.pendingByMode.get(mode)) ?? null
    const publicationsTypes = getTypesForViewMode(mode)
    store.commit('LibraryStore/setInitManagePublicationsStates', mode)
    const loading = store
      .dispatch('LibraryStore/initStateByPublicationTypes', { publicationsTypes, forceRemote })
      .then((result) => {
        // The view mode has been loaded again in the meantime, so only the result of that load counts.
        if (loadTracker.pendingByMode.get(mode) !== loading) return null
        loadTracker.pendingByMode.delete(mode)
        loadTracker.failedModes.delete(mode)
        const isComplete = result === null
        if (!isComplete) {
          store.commit('LibraryStore/destroyManagePublicationsStates', [mode])
          loadTracker.failedModes.add(mode)
          retryWhenOnline(store)
        }
        return null
      })
    loadTracker.pendingByMode.set(mode, loading)
    return loading
  },

  /** Loads a library view mode again, even if it has been loaded before. */
  async reinitState(store: Store, request: ViewModeRequest): Promise<null> {
    store.commit('LibraryStore/destroyManagePublicationsStates', [request.managePublicationsState])
    return store.dispatch('LibraryStore/initState', request)
  },

  /** Marks the library view modes as not loaded, so that `initState` loads them again. */
  async destroyStates(store: Store, modes: readonly ManagePublicationsState[]): Promise<void> {
    store.commit('LibraryStore/destroyManagePublicationsStates', modes)
  },

  /** Updates the publications of a library view mode, which stays marked as loaded. */
  actualizeLibraryState: (
    store: Store,
    { managePublicationsState, forceRemote }: ViewModeRequest,
  ): Promise<null | undefined> =>
    store.dispatch('LibraryStore/initStateByPublicationTypes', {
      publicationsTypes: getTypesForViewMode(managePublicationsState),
      forceRemote,
    }),

  /**
   * Loads the publications of these types. Returns null if all were loaded, and undefined if some are missing because a
   * source has failed.
   */
  async initStateByPublicationTypes(
    store: Store,
    { publicationsTypes, forceRemote = false }: TypesRequest,
  ): Promise<null | undefined> {
    const { loadTracker, library } = store.state
    loadTracker.newestLoadNumber += 1
    const loadNumber = loadTracker.newestLoadNumber
    const setUnreachable = (isUnreachable: boolean): void => {
      if (publicationsTypes.includes('Book')) store.commit('LibraryStore/setUnreachable', isUnreachable)
    }
    try {
      const sources = await LibraryStoreService.loadStoreData({
        publicationsTypes: [...publicationsTypes],
        errorHandler: (source) => createErrorHandler(store, source),
        forceRemote,
        onFailedAttempt: () => setUnreachable(true),
        isSuggestionsEnabled: store.getters['ContextStore/isSuggestionsEnabled'],
        // Not `UserStore/isGuestUser`, because that is false until the session has been read.
        isGuestUser: !store.getters['UserStore/isLoggedIn'],
        isLoggingOut: store.getters['UserStore/isLoggingOut'],
      })
      await yieldToBrowser()
      const { catalogues, updatedCollections } = await assembleCatalogues(publicationsTypes, sources, library)
      const relatedStudyGuides = findNewStudyGuides(sources, library.relatedStudyGuides)
      await yieldToBrowser()
      const names = uniq(publicationsTypes.map((type) => PublicationTableNames[type]))
      const isIncomplete = sources.some((source) => source.isIncomplete)
      setUnreachable(isIncomplete)
      store.commit('LibraryStore/setCatalogues', {
        loadNumber,
        names,
        catalogues,
        relatedStudyGuides,
        isIncomplete,
      })
      await saveChangesOnDevice(store, updatedCollections, relatedStudyGuides)
      return isIncomplete ? undefined : null
    } catch (error) {
      logger.error(`initStateByPublicationTypes failed with ${error}`)
      return undefined
    }
  },

  /** Updates all library view modes that have been loaded, and loads those that have failed before. */
  async actualizeStores(store: Store): Promise<void> {
    if (!store.getters['ContextStore/isOnline']) return
    const { failedModes } = store.state.loadTracker
    const loadedModes = store.getters['LibraryStore/getInitializedStates']
    await Promise.all([
      ...loadedModes.map((managePublicationsState) =>
        store.dispatch('LibraryStore/actualizeLibraryState', { managePublicationsState, forceRemote: true }),
      ),
      ...[...failedModes].map((managePublicationsState) =>
        store.dispatch('LibraryStore/initState', { managePublicationsState, forceRemote: true }),
      ),
    ])
  },

  /** Updates the catalogue immediately, and then at regular intervals. */
  async startActualizeStores(store: Store): Promise<void> {
    await store.dispatch('LibraryStore/actualizeStores')
    // Ends the updates of an earlier call.
    await store.dispatch('LibraryStore/stopActualizeStores')
    repeatEvery(
      AppConstants.UPDATE_LIBRARY_INTERVAL,
      () => void store.dispatch('LibraryStore/actualizeStores'),
      (timer) => store.commit('LibraryStore/setIntervalId', timer),
    )
  },

  async stopActualizeStores(store: Store): Promise<void> {
    if (store.state.intervalId !== null) clearTimeout(store.state.intervalId)
    store.commit('LibraryStore/setIntervalId', null)
  },

  /** Sorts the catalogues if a change has made it necessary. The pages call this when they open. */
  async transformToClientData(store: Store): Promise<void> {
    store.commit('LibraryStore/putInOrder')
  },

  /** Applies the search and the filters of the library page. Loads the library first if necessary. */
  async applyLibraryFilter(store: Store, searcher: LibrarySearcher): Promise<void> {
    const managePublicationsState = ManagePublicationsStates.LIBRARY
    await store.dispatch('LibraryStore/initState', { managePublicationsState })
    store.commit('LibraryStore/setLibrarySearcher', searcher)
  },

  /** Removes all publications from the catalogue, except for those with the ids in `excludeBookIds`. */
  async reset(store: Store, options: { excludeBookIds?: string[] } = {}): Promise<void> {
    store.commit('LibraryStore/setDefaultState', options)
  },
}
