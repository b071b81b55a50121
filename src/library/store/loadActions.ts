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
import type { RelatedStudyGuidesMap } from '@/library/records/RelatedStudyGuides'
import type { LibraryState } from '@/library/store/LibraryState'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type Store = ActionStore<LibraryState>

interface TypesLoad {
  publicationsTypes: readonly CataloguedType[]
  forceRemote?: boolean
}

interface ModeLoad {
  managePublicationsState: ManagePublicationsState
  forceRemote?: boolean
}

const logger = getLogger('LibraryStore')

const showFailure =
  (store: Store, source: AssetSource): LoadErrorHandler =>
  (error, messageKey) => {
    logger.error(error)
    // An empty library page says so itself, and offers another try.
    if (source === AssetSources.REMOTE && !store.state.library.books.size) return
    const text = localize(messageKey)
    const reload = { clickLabel: 'Reload', clickHandler: () => location.reload() }
    const toaster = source === AssetSources.REMOTE ? { text, ...reload } : { text }
    void store.dispatch('ManagePopupStore/openErrorToaster', toaster)
  }

/** Lets the screen draw in between: each step over thousands of records is a task of its own. */
const nextTask = (): Promise<void> => PromiseUtils.wait(0)

function findStudyGuides(sources: readonly SourceData[], current: RelatedStudyGuidesMap) {
  const { relatedStudyGuides } =
    sources.findLast((source) => Object.keys(source.relatedStudyGuides ?? {}).length) ?? {}
  return isEqual(relatedStudyGuides, current) ? undefined : relatedStudyGuides
}

function waitForNetwork(store: Store): void {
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

/** Bring the catalogue from the device and the server into memory, and keep it new. */
export const loadActions = {
  /** Loads a view mode once; who asks while it is loading waits for the same load. */
  async initState(store: Store, { managePublicationsState: mode, forceRemote }: ModeLoad): Promise<null> {
    const { loadTracker: loads, managePublicationsInitStates } = store.state
    if (managePublicationsInitStates[mode]) return (await loads.pendingByMode.get(mode)) ?? null
    const publicationsTypes = getTypesForViewMode(mode)
    store.commit('LibraryStore/setInitManagePublicationsStates', mode)
    const loading = store
      .dispatch('LibraryStore/initStateByPublicationTypes', { publicationsTypes, forceRemote })
      .then((result) => {
        if (loads.pendingByMode.get(mode) !== loading) return null
        loads.pendingByMode.delete(mode)
        loads.failedModes.delete(mode)
        if (result !== null) {
          store.commit('LibraryStore/destroyManagePublicationsStates', [mode])
          loads.failedModes.add(mode)
          waitForNetwork(store)
        }
        return null
      })
    loads.pendingByMode.set(mode, loading)
    return loading
  },

  async reinitState(store: Store, load: ModeLoad): Promise<null> {
    store.commit('LibraryStore/destroyManagePublicationsStates', [load.managePublicationsState])
    return store.dispatch('LibraryStore/initState', load)
  },

  async destroyStates(store: Store, modes: readonly ManagePublicationsState[]): Promise<void> {
    store.commit('LibraryStore/destroyManagePublicationsStates', modes)
  },

  actualizeLibraryState: (
    store: Store,
    { managePublicationsState, forceRemote }: ModeLoad,
  ): Promise<null | undefined> =>
    store.dispatch('LibraryStore/initStateByPublicationTypes', {
      publicationsTypes: getTypesForViewMode(managePublicationsState),
      forceRemote,
    }),

  /** Null when all is there; nothing when a source has failed without anything in its place. */
  async initStateByPublicationTypes(
    store: Store,
    { publicationsTypes, forceRemote = false }: TypesLoad,
  ): Promise<null | undefined> {
    const { loadTracker: loads, library } = store.state
    const load = (loads.startedCount += 1)
    const tellReach = (isUnreachable: boolean): void => {
      if (publicationsTypes.includes('Book')) store.commit('LibraryStore/setUnreachable', isUnreachable)
    }
    try {
      const sources = await LibraryStoreService.loadStoreData({
        publicationsTypes: [...publicationsTypes],
        errorHandler: (source) => showFailure(store, source),
        forceRemote,
        onFailedAttempt: () => tellReach(true),
        isSuggestionsEnabled: store.getters['ContextStore/isSuggestionsEnabled'],
        // Nobody waits for a session to be read: without one there are no documents to ask.
        isGuestUser: !store.getters['UserStore/isLoggedIn'],
        isLoggingOut: store.getters['UserStore/isLoggingOut'],
      })
      await nextTask()
      const { catalogues, updatedPublications } = await assembleCatalogues(
        publicationsTypes,
        sources,
        library,
      )
      const relatedStudyGuides = findStudyGuides(sources, library.relatedStudyGuides)
      await nextTask()
      const names = uniq(publicationsTypes.map((type) => PublicationTableNames[type]))
      const isMissing = sources.some((source) => source.isIncomplete)
      tellReach(isMissing)
      store.commit('LibraryStore/setCatalogues', { load, names, catalogues, relatedStudyGuides, isMissing })
      if (relatedStudyGuides) {
        await store.dispatch('LibraryStore/saveRelatedStudyGuidesInDbStore', { relatedStudyGuides })
      }
      await Promise.all(
        updatedPublications.map((publication) =>
          store.dispatch('LibraryStore/savePublicationInDbStore', publication),
        ),
      )
      return isMissing ? undefined : null
    } catch (error) {
      logger.error(`initStateByPublicationTypes failed with ${error}`)
      return undefined
    }
  },

  async actualizeStores(store: Store): Promise<void> {
    if (!store.getters['ContextStore/isOnline']) return
    const { failedModes: missed } = store.state.loadTracker
    const loaded = store.getters['LibraryStore/getInitializedStates']
    await Promise.all([
      ...loaded.map((managePublicationsState) =>
        store.dispatch('LibraryStore/actualizeLibraryState', { managePublicationsState, forceRemote: true }),
      ),
      ...[...missed].map((managePublicationsState) =>
        store.dispatch('LibraryStore/initState', { managePublicationsState, forceRemote: true }),
      ),
    ])
  },

  async startActualizeStores(store: Store): Promise<void> {
    await store.dispatch('LibraryStore/actualizeStores')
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

  /** Every page that opens asks for it: a catalogue that is in order stays the same. */
  async transformToClientData(store: Store): Promise<void> {
    store.commit('LibraryStore/putInOrder')
  },

  async applyLibraryFilter(store: Store, searcher: LibrarySearcher): Promise<void> {
    const managePublicationsState = ManagePublicationsStates.LIBRARY
    await store.dispatch('LibraryStore/initState', { managePublicationsState })
    store.commit('LibraryStore/setLibrarySearcher', searcher)
  },

  async reset(store: Store, kept: { excludeBookIds?: string[] } = {}): Promise<void> {
    store.commit('LibraryStore/setDefaultState', kept)
  },
}
