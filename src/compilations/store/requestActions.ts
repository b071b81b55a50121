import { omit } from 'es-toolkit'
import { AssetsManager } from '@/assets/AssetsManager'
import type { CompilationEntry } from '@/compilations/items/CompilationEntry'
import { readItems } from '@/compilations/items/readItems'
import {
  type Addition,
  compilationRequests,
  type ItemToStore,
} from '@/compilations/requests/compilationRequests'
import { hasAuthorsId, sharedCopies } from '@/compilations/requests/sharedCopies'
import { toCompilationDocument } from '@/compilations/requests/toCompilationDocument'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import type { ItemPlace } from '@/compilations/store/recordGetters'
import { AssetSources } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import { createQueue } from '@/core/utilities/createQueue'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { HttpClient } from '@/data/HttpClient'
import { isRefusal } from '@/data/isRefusal'
import { loadAllCompilations, loadCompilation, loadCompilationItems } from '@/data/loadCompilation'
import { RestClient } from '@/data/RestClient'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import type { CompilationSelection } from '@/reader/publication/CompilationSelection'

type Store = ActionStore<CompilationsState>

interface Addressed {
  compilationId: string
}

interface SelectionAddition extends Addressed {
  selection: CompilationSelection | CompilationSelection[]
  position?: number
  /** The open book. */
  bookId?: string
  excludeAssetNames?: AssetType[]
}

/** The copy that others have shared, with whole records in place of the items' ids. */
interface SharedCompilation extends Omit<CompilationDocument, 'items'> {
  items: ItemToStore[]
}

const SHARE_ID = /^[\w-]+$/

const logger = getLogger('CompilationsStore')

const toStore = ({ locator, ...excerpt }: CompilationSelection): ItemToStore => ({
  ...excerpt,
  locator: locator.serialize(),
})

const isOpen = (store: Store, compilationId: string): boolean =>
  store.getters['OpenParameterStore/getPublicationId'] === compilationId

function createSharedAddress(store: Store, shareId: string): string {
  const { serverUrl, branch, compilations } = store.getters['ContextStore/parameters']
  const values: Record<string, string> = {
    serverUrl: serverUrl.replace(/\/+$/, ''),
    branch: branch.replaceAll('-', ''),
    brand: store.getters['ContextStore/brand'],
    shareId,
  }
  return compilations.sharingUrlTemplate.replace(/##(\w+)##/g, (all, name: string) => values[name] ?? all)
}

async function isKnown(compilationId: string): Promise<boolean> {
  return loadCompilation(compilationId).then(
    () => true,
    () => false,
  )
}

/** What one has shared oneself may be public under another id than its own. */
async function findOwnId(shareId: string): Promise<string | undefined> {
  const own = await loadAllCompilations()
  return own.find(({ sharingId }) => sharingId === shareId)?._id
}

/** A second press finds what the first has noted. */
const oneByOne = createQueue()

async function share(store: Store, compilationId: string): Promise<string> {
  const sharingUrl = await sharedCopies.persist(compilationId)
  const compilation = await loadCompilation(compilationId)
  const isOwn = !hasAuthorsId(compilation) && (!compilation.default || store.getters['UserStore/isUserAdmin'])
  if (isOwn && compilation.sharingUrl !== sharingUrl) {
    const changed = { ...compilation, sharingUrl }
    store.commit(
      'CompilationsStore/setCompilation',
      await compilationRequests.persistCompilation({ compilation: changed, knownItems: changed.items }),
    )
  }
  store.commit('CompilationsStore/setUrlForSharing', sharingUrl)
  return sharingUrl
}

/** What lists, popups and menus do with compilations. */
export const requestActions = {
  async initCompilations(store: Store): Promise<void> {
    const managePublicationsState = ManagePublicationsStates.COMPILATIONS
    await store.dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: false })
    const searcher = new LibrarySearcher({ state: managePublicationsState })
    for (const record of store.getters['LibraryStore/searchPublications'](searcher)) {
      store.commit('CompilationsStore/setCompilation', toCompilationDocument(record))
    }
  },
  async loadById(store: Store, compilationId: string): Promise<void> {
    store.commit('CompilationsStore/setCompilation', await loadCompilation(compilationId))
  },
  async loadSelectionsItems(store: Store, compilationId: string): Promise<void> {
    const ids = store.state.compilations[compilationId]?.items ?? []
    const selections = readItems(await loadCompilationItems(ids))
    store.commit('CompilationsStore/setSelection', { selections })
  },
  async loadFullCompilationData(store: Store, compilationId: string): Promise<void> {
    await store.dispatch('CompilationsStore/loadById', compilationId)
    await store.dispatch('CompilationsStore/loadSelectionsItems', compilationId)
  },

  async create(
    _store: Store,
    data: { compilation: Partial<CompilationDocument>; selections?: ItemToStore[] },
  ): Promise<CompilationDocument> {
    GoogleAnalyticsUtils.trackEvent('Compilation', 'create')
    return compilationRequests.persistCompilation(data)
  },
  async remove(store: Store, compilationId: string): Promise<void> {
    const removed = await loadCompilation(compilationId).catch(() => undefined)
    if (removed) await sharedCopies.withdraw(removed)
    await compilationRequests.removeCompilation(compilationId)
    const record = store.getters['LibraryStore/getPublicationById'](compilationId)
    if (record?.assetsSource === AssetSources.FS) {
      // It is gone, whatever fails here.
      await store
        .dispatch('LibraryStore/deletePublication', { id: compilationId })
        .catch((error) => logger.error(`Files of ${compilationId} stay on the device: ${error}`))
    }
    store.commit('CompilationsStore/removeCompilation', compilationId)
  },
  async copy(store: Store, compilationId: string): Promise<void> {
    const coverFileName = store.getters['CompilationsStore/getRandomCoverFileName']()
    await compilationRequests.copyCompilation({ compilationId, coverFileName })
    await store.dispatch('CompilationsStore/initCompilations')
  },

  /** Asks the user into which compilation the selection goes. */
  async addSelectionToCompilation(
    store: Store,
    data: { selection: CompilationSelection | CompilationSelection[] },
  ): Promise<void> {
    await store.dispatch('ManagePopupStore/openPopup', {
      name: PopupNames.ADD_TO_COMPILATION_POPUP,
      popupContext: { data },
    })
  },
  /** Settles when the excerpts are stored, whatever comes of the rest. */
  async appendSelectionHandler(store: Store, addition: SelectionAddition): Promise<void> {
    await store.dispatch('CompilationsStore/appendSelection', addition)
  },
  async appendSelection(
    store: Store,
    { selection, excludeAssetNames, ...place }: SelectionAddition,
  ): Promise<CompilationEntry[]> {
    GoogleAnalyticsUtils.trackEvent('Compilation', 'addSelection')
    const { compilationId, position = -1 } = place
    const request: Addition = { ...place, selection: [selection].flat().map(toStore) }
    await sharedCopies.announceChange(compilationId)
    const selections = readItems(await compilationRequests.appendSelection(request))
    if (isOpen(store, compilationId)) {
      if (position < 0) store.commit('CompilationsStore/addSelections', { selections })
      else store.commit('CompilationsStore/addSelectionsByPosition', { selections, position })
    }
    await store.dispatch('CompilationsStore/updateCompilation', { compilationId, excludeAssetNames })
    return selections
  },
  async duplicateSelection(store: Store, { compilationId, paraId }: ItemPlace): Promise<void> {
    const selection = store.getters['CompilationsStore/getCopySelectionQueryByParaId'](compilationId, paraId)
    if (!selection) throw new Error(`There is no excerpt at ${paraId}`)
    const position = store.getters['CompilationsStore/getNextSelectionIndex'](compilationId, paraId)
    await store.dispatch('CompilationsStore/appendSelection', { compilationId, selection, position })
  },

  async changeDefaultCompilation(store: Store, change: Addressed & { isDefault: boolean }): Promise<void> {
    const { compilationId, isDefault } = change
    await sharedCopies.announceChange(compilationId)
    await compilationRequests.changeDefaultCompilation(change)
    store.commit('LibraryStore/updateCompilationIsDefault', { publicationId: compilationId, isDefault })
    await store.dispatch('CompilationsStore/updateCompilation', { compilationId })
  },
  async changeCompilationCover(store: Store, change: Addressed & { coverFileName: string }): Promise<void> {
    const { compilationId, coverFileName } = change
    if (store.state.isEditMode) {
      store.commit('CompilationsStore/updateMetaInfoCover', coverFileName)
      return
    }
    await sharedCopies.announceChange(compilationId)
    await compilationRequests.changeCompilationCover(change)
    store.commit('LibraryStore/updateCompilationCover', { publicationId: compilationId, coverFileName })
    await store.dispatch('CompilationsStore/updateCompilation', { compilationId })
  },

  /** Brings everything up to date that hangs on a stored change. The change stands, whatever fails here. */
  async updateCompilation(
    store: Store,
    { compilationId, excludeAssetNames }: Addressed & { excludeAssetNames?: AssetType[] },
  ): Promise<void> {
    void sharedCopies.refresh(compilationId)
    try {
      const view = await AssetsManager.getPublicationTrackingItemView(compilationId)
      await AssetsManager.destroyPublicationAssetState(compilationId)
      if (view.isContentDownloaded && (view.isAudioDownloaded || !view.hasAudio)) {
        await AssetsManager.updatePublication(compilationId, excludeAssetNames)
        await store.dispatch('PublicationStore/updatePublicationRelatedStores', compilationId)
      }
      await store.dispatch('PublicationStore/autoUpdateBook', compilationId)
      await store.dispatch('CompilationsStore/initCompilations')
    } catch (error) {
      logger.error(`${compilationId} was changed, but not brought up to date here: ${error}`)
    }
  },

  /**
   * Gives the link at which everybody can read it, and notes it in the document: from now on the copy follows.
   * What the library shows to everybody belongs to an administrator, and is not written among one's own.
   */
  share: (store: Store, compilationId: string): Promise<string> =>
    oneByOne(() => share(store, compilationId)),
  persistForSharing: async (_store: Store, compilationId: string): Promise<{ url: string }> => ({
    url: await sharedCopies.persist(compilationId),
  }),
  /** Takes what somebody has shared into the reader's own compilations; gives its id. */
  async uploadSharedCompilation(store: Store, shareId: string): Promise<string> {
    if (!SHARE_ID.test(shareId)) throw new Error('No id of a shared compilation')
    const { data } = await HttpClient.get<SharedCompilation>(createSharedAddress(store, shareId))
    const ownId = await findOwnId(data._id)
    if (ownId) return ownId
    const isOwn = data.authorId === store.getters['UserStore/getUserId']
    if (isOwn || (await isKnown(data._id))) return data._id
    const compilation = {
      ...omit(data, ['items', 'wordsCount', '_rev', 'default', 'sharingUrl', 'sharingId']),
      isShared: true,
    }
    const selections = data.items.map((item) => omit(item, ['_id', '_rev']))
    await store.dispatch('CompilationsStore/create', { compilation, selections })
    return data._id
  },

  /** The address of one sound file with all excerpts. */
  async getCompilationAudioLink(_store: Store, compilationId: string): Promise<string> {
    const action = `generateAudio/${encodeURIComponent(compilationId)}`
    const { data } = await RestClient.restRequest<{ url?: string } | null>(
      'get',
      'CompilationsSharing',
      action,
      undefined,
      { timeout: 10000 },
    )
    if (isRefusal(data) || !data?.url) throw new Error(`No sound file of ${compilationId}`)
    return data.url
  },
}
