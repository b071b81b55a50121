import { omit } from 'es-toolkit'
import { compilationRequests } from '@/compilations/requests/compilationRequests'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { store } from '@/core/rootStore'
import { agentService } from '@/data/agent/agentService'
import { documentIds } from '@/data/documents/documentIds'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { HttpFailure } from '@/data/HttpFailure'
import { isRefusal } from '@/data/isRefusal'
import { loadCompilation, loadCompilationItems } from '@/data/loadCompilation'
import { RestClient } from '@/data/RestClient'

/** The fields of a compilation that are not shared. */
const privateFields = ['_rev', 'removedItems', 'orderedAt', 'fieldTimes', 'takenAt', 'sharingId'] as const

/** The audio URL of an old excerpt can contain a session token, which must not be shared. */
const removeAudioToken = (item: CompilationItemDocument): CompilationItemDocument =>
  typeof item.audio === 'string' ? { ...item, audio: item.audio.replace(/[?#].*$/, '') } : item

const removeAuthor = (compilation: CompilationDocument): CompilationDocument =>
  omit(compilation, ['isShared', 'authorId'])

/**
 * Whether the user has imported this compilation and has not shared a copy of their own. The shared copy with its id
 * then belongs to the author.
 */
export const isOnlySharedByAuthor = ({ isShared, sharingId }: CompilationDocument): boolean =>
  Boolean(isShared && !sharingId)

/** In ms. Long, because a compilation with thousands of excerpts has several megabytes. */
const SENDING_TIMEOUT = 60_000

/** Ids of compilations that were sent to the server, which may have shared them even if its response was lost. */
const sentCompilationIds = new Set<string>()

/**
 * Replicates the user's documents. Without this, excerpts that were removed on another device could become public
 * again. Returns whether all changes have arrived.
 */
async function replicateDocuments(compilationId: string): Promise<boolean> {
  // This request waits until the databases are open. Before that, `syncData` would replicate nothing.
  await loadCompilation(compilationId)
  // The documents of a guest are on this device only.
  if (store.getters['UserStore/isGuestUser']) return true
  const { synced } = await agentService.syncData()
  // If the server answers this request, compilations are not loaded from the device and need no replication.
  return synced || !(await agentService.isAllowRequest('get', 'Compilations', 'getCompilationById'))
}

interface SharingResponse {
  /** The public link. Missing if the compilation is not shared. */
  url?: string
  /** Whether the copy was withdrawn. A refresh then does not share it again. */
  isWithdrawn?: boolean
}

async function sendCopy(
  compilation: CompilationDocument,
  options?: { isRefresh: boolean },
): Promise<SharingResponse> {
  const items = await loadCompilationItems(compilation.items)
  const copy = { ...omit(compilation, privateFields), items: items.map(removeAudioToken), ...options }
  const { data } = await RestClient.restRequest<SharingResponse | null>(
    'post',
    'CompilationsSharing',
    'persistForSharing',
    copy,
    { timeout: SENDING_TIMEOUT },
  )
  return data ?? {}
}

/**
 * Creates the id for the user's own shared copy of an imported compilation. Saves it before the copy is sent. Otherwise
 * a copy could remain that the user cannot withdraw.
 */
async function createSharingId(compilation: CompilationDocument): Promise<string> {
  const sharingId = documentIds.compilation()
  await compilationRequests.persistCompilation({
    compilation: { ...compilation, sharingId },
    knownItems: compilation.items,
  })
  return sharingId
}

/** Shares the saved state of a compilation and returns the public link. */
async function publishCopy(compilationId: string): Promise<string> {
  // If this fails, the user still gets a link. The copy may then lack changes from other devices until the next
  // refresh.
  await replicateDocuments(compilationId)
  const compilation = await loadCompilation(compilationId)
  let { sharingId = compilationId } = compilation
  if (isOnlySharedByAuthor(compilation)) {
    // `takenAt` is the time of the import.
    const isUnchanged = compilation.modifiedAt === compilation.takenAt
    // The server does not save this copy. If the author still shares the original, it returns the author's link.
    const authorsUrl = isUnchanged && (await sendCopy(compilation)).url
    if (authorsUrl) return authorsUrl
    // The user has changed the compilation, or the author has withdrawn their copy.
    sharingId = await createSharingId(compilation)
  }
  sentCompilationIds.add(compilationId)
  const { url } = await sendCopy({ ...removeAuthor(compilation), _id: sharingId })
  if (!url) throw new Error(`${compilationId} was not shared`)
  return url
}

/**
 * Updates the shared copy, if there is one. It never creates one, not even if the user has withdrawn it on another
 * device.
 */
async function refreshCopy(compilationId: string): Promise<void> {
  const owner = agentService.getOwner()
  /**
   * If another user has signed in during the request, the compilation is missing in their documents, or it is their own
   * copy. The update then has to wait for its owner.
   */
  const checkOwner = (): void => {
    if (owner !== agentService.getOwner()) throw new Error(`The owner of ${compilationId} has signed out`)
  }
  try {
    if (!(await replicateDocuments(compilationId))) throw new Error('Changes of other devices may be missing')
    const compilation = await loadCompilation(compilationId)
    checkOwner()
    if (!compilation.sharingUrl || isOnlySharedByAuthor(compilation)) return
    const { sharingId: _id = compilationId } = compilation
    const { url, isWithdrawn } = await sendCopy({ ...removeAuthor(compilation), _id }, { isRefresh: true })
    if (!url && !isWithdrawn) throw new Error(`The server has refused the shared copy of ${compilationId}`)
  } catch (error) {
    // A deleted compilation needs no update.
    if ((error as { type?: string }).type !== ErrorTypes.EMPTY_DATA) throw error
    checkOwner()
  }
}

/** The HTTP statuses of a server that does not know the request "withdraw". */
const UNSUPPORTED_STATUSES = [404, 405, 501]

/** Ids of copies that such a server cannot withdraw. This is only tried again after the next start. */
const idsWithoutWithdrawal = new Set<string>()

async function withdrawCopy(compilationId: string): Promise<void> {
  if (idsWithoutWithdrawal.has(compilationId)) throw new Error(`The server cannot withdraw ${compilationId}`)
  try {
    const { data } = await RestClient.restRequest(
      'post',
      'CompilationsSharing',
      'withdraw',
      { compilationId },
      { expectedStatuses: UNSUPPORTED_STATUSES },
    )
    if (isRefusal(data)) throw new Error(`${compilationId} is still shared`)
  } catch (error) {
    const status = error instanceof HttpFailure ? error.request.status : 0
    if (UNSUPPORTED_STATUSES.includes(status)) idsWithoutWithdrawal.add(compilationId)
    throw error
  }
}

/** Creates, updates and withdraws shared copies. `sharedCopies` decides when, and explains whose copy a link opens. */
export const sharedCopyRequests = {
  publish: publishCopy,
  refresh: refreshCopy,
  withdraw: withdrawCopy,
  wasSent: (compilationId: string): boolean => sentCompilationIds.has(compilationId),
}
