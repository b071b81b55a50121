import { omit } from 'es-toolkit'
import { compilationRequests } from '@/compilations/requests/compilationRequests'
import { sharedCopies } from '@/compilations/requests/sharedCopies'
import { isOnlySharedByAuthor } from '@/compilations/requests/sharedCopyRequests'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import type { ActionStore } from '@/core/readerStore'
import { createQueue } from '@/core/utilities/createQueue'
import type { ItemRecord } from '@/data/controllers/compilations/compilationItems'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { HttpClient } from '@/data/HttpClient'
import { isRefusal } from '@/data/isRefusal'
import { loadAllCompilations, loadCompilation } from '@/data/loadCompilation'
import { RestClient } from '@/data/RestClient'
import { runWithLock } from '@/platform/runWithLock'

type Store = ActionStore<CompilationsState>

/** The public copy of a compilation. It contains its items, not only their ids. */
interface SharedCompilation extends Omit<CompilationDocument, 'items'> {
  items: ItemRecord[]
}

/** The id of a shared copy. It comes from a link, and becomes part of a URL. */
const SHARE_ID = /^[\w-]+$/

/** Returns the URL of a shared copy, from the template in the configuration. */
function createSharedCopyUrl(store: Store, shareId: string): string {
  const { serverUrl, branch, compilations } = store.getters['ContextStore/parameters']
  const values: Record<string, string> = {
    serverUrl: serverUrl.replace(/\/+$/, ''),
    branch: branch.replaceAll('-', ''),
    brand: store.getters['ContextStore/brand'],
    shareId,
  }
  return compilations.sharingUrlTemplate.replace(/##(\w+)##/g, (all, name: string) => values[name] ?? all)
}

const hasCompilation = (compilationId: string): Promise<boolean> =>
  loadCompilation(compilationId).then(
    () => true,
    () => false,
  )

/** Returns the id of the user's compilation whose shared copy has this id, if the two ids differ. */
async function findIdBySharingId(shareId: string): Promise<string | undefined> {
  const compilations = await loadAllCompilations()
  return compilations.find(({ sharingId }) => sharingId === shareId)?._id
}

/**
 * Compilations are shared one at a time. After a double click, the second call uses the id that the first has saved.
 */
const runSharingInTurn = createQueue()

async function shareCompilation(store: Store, compilationId: string): Promise<string> {
  const sharingUrl = await sharedCopies.publish(compilationId)
  const compilation = await loadCompilation(compilationId)
  // The link is saved in the compilation, so that later changes also appear in the shared copy. A default compilation
  // belongs to an administrator, and must not be saved among the documents of another user.
  const canSaveLink =
    !isOnlySharedByAuthor(compilation) && (!compilation.default || store.getters['UserStore/isUserAdmin'])
  if (canSaveLink && compilation.sharingUrl !== sharingUrl) {
    const changed = { ...compilation, sharingUrl }
    store.commit(
      'CompilationsStore/setCompilation',
      await compilationRequests.persistCompilation({ compilation: changed, knownItems: changed.items }),
    )
  }
  store.commit('CompilationsStore/setUrlForSharing', sharingUrl)
  return sharingUrl
}

/** Imports a shared compilation, unless the user already has it. Returns its id. */
async function importCompilation(store: Store, data: SharedCompilation): Promise<string> {
  // The link can lead to the user's own shared copy, or to a compilation that they have already imported.
  const originalId = await findIdBySharingId(data._id)
  if (originalId) return originalId
  const isOwn = data.authorId === store.getters['UserStore/getUserId']
  if (isOwn || (await hasCompilation(data._id))) return data._id
  const compilation = {
    ...omit(data, ['items', 'wordsCount', '_rev', 'default', 'sharingUrl', 'sharingId']),
    isShared: true,
  }
  // Without their ids, the items are saved as new documents.
  const selections = data.items.map((item) => omit(item, ['_id', '_rev']))
  await store.dispatch('CompilationsStore/create', { compilation, selections })
  return data._id
}

/** The actions for sharing a compilation, and for importing one that another user has shared. */
export const sharingActions = {
  /** Shares the compilation and returns its public link. */
  share: (store: Store, compilationId: string): Promise<string> =>
    runSharingInTurn(() => shareCompilation(store, compilationId)),
  /** Like `share`, but saves the link neither in the compilation nor in the store. Not used at present. */
  persistForSharing: async (_store: Store, compilationId: string): Promise<{ url: string }> => ({
    url: await sharedCopies.publish(compilationId),
  }),
  /**
   * Despite its name, uploads nothing: imports a compilation that another user has shared, unless the user already has
   * it. Returns its id.
   */
  async uploadSharedCompilation(store: Store, shareId: string): Promise<string> {
    if (!SHARE_ID.test(shareId)) throw new Error('This is not the id of a shared compilation')
    const { data } = await HttpClient.get<SharedCompilation | null>(createSharedCopyUrl(store, shareId))
    // An empty object would lead to one of the user's own compilations, because most have no `sharingId` either.
    if (!data?._id) throw new Error('The server has no compilation with this id')
    // A double click on the link in an email opens two tabs. Both would import the excerpts.
    return runWithLock(`import ${data._id}`, () => importCompilation(store, data))
  },

  /** Returns the URL of an audio file that contains all excerpts. */
  async getCompilationAudioLink(_store: Store, compilationId: string): Promise<string> {
    const action = `generateAudio/${encodeURIComponent(compilationId)}`
    const { data } = await RestClient.restRequest<{ url?: string } | null>(
      'get',
      'CompilationsSharing',
      action,
    )
    if (isRefusal(data) || !data?.url) throw new Error(`The server has no audio file of ${compilationId}`)
    return data.url
  },
}
