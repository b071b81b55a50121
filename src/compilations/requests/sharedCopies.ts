import { omit } from 'es-toolkit'
import { compilationRequests } from '@/compilations/requests/compilationRequests'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import { store } from '@/core/rootStore'
import { agentService } from '@/data/agent/agentService'
import { documentIds } from '@/data/documents/documentIds'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { HttpFailure } from '@/data/HttpFailure'
import { isRefusal } from '@/data/isRefusal'
import { loadCompilation, loadCompilationItems } from '@/data/loadCompilation'
import { RestClient } from '@/data/RestClient'
import { createSavedSet } from '@/data/savedSet'
import { createWaitingStates } from '@/data/waitingStates'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

/** In ms. A change is stored by then, or will not be. */
const LONGEST_CHANGE = 10_000

const logger = getLogger('CompilationsStore')
const privateFields = ['_rev', 'removedItems', 'orderedAt', 'fieldTimes', 'takenAt', 'sharingId'] as const

/** Of old excerpts it may hold somebody's session. */
const withPlainSound = (item: CompilationItemDocument): CompilationItemDocument =>
  typeof item.audio === 'string' ? { ...item, audio: item.audio.replace(/[?#].*$/, '') } : item

/** Under its id everybody finds the copy of whoever it was taken over from. */
export const hasAuthorsId = ({ isShared, sharingId }: CompilationDocument): boolean =>
  Boolean(isShared && !sharingId)

/** The answer that brings the address may be lost. */
const sentCopies = new Set<string>()

/**
 * Without the network nobody knows whether another device shares it by now, and what everybody has may have been shared
 * by anybody.
 */
const mayHaveCopy = (compilation: CompilationDocument): boolean =>
  !hasAuthorsId(compilation) &&
  (Boolean(compilation.sharingUrl || compilation.sharingId || compilation.default) ||
    sentCopies.has(compilation._id) ||
    !OnlineStatusMonitor.checkIsOnline())

const withoutAuthor = (compilation: CompilationDocument): CompilationDocument =>
  omit(compilation, ['isShared', 'authorId'])

/**
 * Before a copy is made: what another device has taken out meanwhile must not be public again. Gives whether everything
 * is there; the documents of a guest are on one device only.
 */
async function fetchChanges(compilationId: string): Promise<boolean> {
  // Databases that are still being opened would fetch nothing.
  await loadCompilation(compilationId)
  if (store.getters['UserStore/isGuestUser']) return true
  const { synced } = await agentService.syncData()
  // Where the server answers for the documents there is nothing to bring in step.
  return synced || !(await agentService.isAllowRequest('get', 'Compilations', 'getCompilationById'))
}

/** Its address, or nothing when there is none to be had under this id. */
interface SentCopy {
  url?: string
  /** Its author has taken it away; only who shares it anew puts another one there. */
  isWithdrawn?: boolean
}

async function send(compilation: CompilationDocument, options?: { isRefresh: boolean }): Promise<SentCopy> {
  const items = await loadCompilationItems(compilation.items)
  const copy = { ...omit(compilation, privateFields), items: items.map(withPlainSound), ...options }
  const { data } = await RestClient.restRequest<SentCopy | null>(
    'post',
    'CompilationsSharing',
    'persistForSharing',
    copy,
  )
  return data ?? {}
}

/**
 * It is made of what is stored, whatever is open here. Gives its address: the author's as long as it shows the same,
 * else one of its own, whose id is noted first, so that no copy is left behind.
 */
async function persist(compilationId: string): Promise<string> {
  await fetchChanges(compilationId)
  const compilation = await loadCompilation(compilationId)
  let { sharingId: _id = compilationId } = compilation
  if (hasAuthorsId(compilation)) {
    const authorsUrl = compilation.modifiedAt === compilation.takenAt && (await send(compilation)).url
    if (authorsUrl) return authorsUrl
    _id = documentIds.compilation()
    await compilationRequests.persistCompilation({
      compilation: { ...compilation, sharingId: _id },
      knownItems: compilation.items,
    })
  }
  sentCopies.add(compilationId)
  const { url } = await send({ ...withoutAuthor(compilation), _id })
  if (!url) throw new Error(`${compilationId} was not shared`)
  return url
}

/**
 * A compilation that was never shared stays private, and one that is gone has nothing to tell. Deleted on one device and
 * brought back by a change on another, it is public again only when somebody shares it again.
 */
async function refresh(compilationId: string): Promise<void> {
  const owner = agentService.getOwner()
  try {
    if (!(await fetchChanges(compilationId))) throw new Error('Changes of other devices may be missing')
    const compilation = await loadCompilation(compilationId)
    if (!compilation.sharingUrl || hasAuthorsId(compilation)) return
    const { sharingId: _id = compilationId } = compilation
    const { url, isWithdrawn } = await send({ ...withoutAuthor(compilation), _id }, { isRefresh: true })
    if (!url && !isWithdrawn) throw new Error(`The shared copy of ${compilationId} was not taken`)
  } catch (error) {
    // Whoever has come meanwhile does not have it.
    const isGone = (error as { type?: string }).type === ErrorTypes.EMPTY_DATA
    if (!isGone || owner !== agentService.getOwner()) throw error
  }
}

/** Copies that this back-end has no way to withdraw. The next start asks once more. */
const keptCopies = new Set<string>()

async function withdraw(compilationId: string): Promise<void> {
  if (keptCopies.has(compilationId)) throw new Error(`${compilationId} stays shared`)
  try {
    const { data } = await RestClient.restRequest(
      'post',
      'CompilationsSharing',
      'withdraw',
      { compilationId },
      { expectedStatuses: [404, 405] },
    )
    if (isRefusal(data)) throw new Error(`${compilationId} is still shared`)
  } catch (error) {
    const status = error instanceof HttpFailure ? error.request.status : 0
    if ([404, 405, 501].includes(status)) keptCopies.add(compilationId)
    throw error
  }
}

/** A compilation that is deleted can no longer say under which id it was public. */
type Task = 'refresh' | { withdraw: string }

/** What is to be done with the copies that are behind, by compilation. It waits for the next connection. */
const behind = createSavedSet<Task | null>({
  load: async () => null,
  async save(compilationId, task) {
    if (task === 'refresh') await refresh(compilationId)
    else if (task) await withdraw(task.withdraw)
  },
  merge: (_known, task) => task,
  callerShowsErrors: true,
  waitingStates: createWaitingStates('sharedCopies'),
})

/** Another device may have just shared it; whether there is a copy shows when the documents are in step. */
const isConcerned = (compilationId: string): Promise<boolean> =>
  loadCompilation(compilationId).then(
    (compilation) => !hasAuthorsId(compilation),
    () => false,
  )

/** What others read at the link. */
export const sharedCopies = {
  persist,
  /** Before a change: whoever closes the page as soon as it is stored leaves no old copy behind. */
  async announceChange(compilationId: string): Promise<void> {
    if (await isConcerned(compilationId)) await behind.saveWithin(compilationId, 'refresh', LONGEST_CHANGE)
  },
  /** Never fails: the change itself is stored already. */
  async refresh(compilationId: string): Promise<void> {
    if (!(await isConcerned(compilationId))) return
    await behind
      .save(compilationId, 'refresh')
      .catch((error) => logger.warn(`The shared copy of ${compilationId} is behind: ${error}`))
  },
  /**
   * Before a compilation is deleted: whoever closes the page meanwhile leaves no copy behind. It does not wait for the
   * server. That of its author stays.
   */
  async withdraw(compilation: CompilationDocument): Promise<void> {
    const { _id, sharingId = _id } = compilation
    if (mayHaveCopy(compilation)) await behind.saveInBackground(_id, { withdraw: sharingId })
  },
}
