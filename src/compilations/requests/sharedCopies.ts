import { isOnlySharedByAuthor, sharedCopyRequests } from '@/compilations/requests/sharedCopyRequests'
import { getLogger } from '@/core/logging/Logger'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { loadCompilation } from '@/data/loadCompilation'
import { createSavedSet } from '@/data/savedSet'
import { createWaitingStates } from '@/data/waitingStates'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

/*
 * A compilation can have a shared copy: a public copy on the server, which anyone with its link can read. Whose copy
 * the link opens depends on the compilation:
 *
 * - The user's own compilation has a shared copy with the same id.
 * - An imported compilation belongs to another user, the author. While it is unchanged, the link opens the author's
 *   copy.
 * - If the user has changed an imported compilation, they get a shared copy of their own. Its id is `sharingId`.
 *
 * When the user changes or deletes a compilation, its shared copy must be updated or withdrawn. These tasks wait on the
 * device until the server is reachable.
 */

/** The longest time that saving a change can take, in ms. After that, a scheduled refresh starts by itself. */
const MAX_SAVE_TIME = 10_000

const logger = getLogger('CompilationsStore')

/**
 * `withdraw` is the id of the shared copy. It cannot be looked up later, because the compilation is deleted by then.
 */
type Task = 'refresh' | { withdraw: string }

/**
 * What must be done with outdated copies, by compilation id. `createSavedSet` keeps each task on the device and repeats
 * it until it succeeds. There is nothing to load or to merge, because a new task replaces the previous one.
 */
const tasks = createSavedSet<Task | null>({
  load: async () => null,
  async save(compilationId, task) {
    if (task === 'refresh') await sharedCopyRequests.refresh(compilationId)
    else if (task) await sharedCopyRequests.withdraw(task.withdraw)
  },
  merge: (_stored, task) => task,
  callerShowsErrors: true,
  waitingStates: createWaitingStates('sharedCopies'),
})

/**
 * Whether the user may have a shared copy, which must be updated after each change. Another device may have just shared
 * the compilation, so only `sharedCopyRequests.refresh` can tell for certain, after the replication.
 */
const mayNeedRefresh = (compilationId: string): Promise<boolean> =>
  loadCompilation(compilationId).then(
    (compilation) => !isOnlySharedByAuthor(compilation),
    () => false,
  )

/**
 * Whether the user may have a shared copy, which must be withdrawn before the compilation is deleted. Offline, this
 * device cannot know whether another one has shared the compilation. A default compilation may have been shared by any
 * user.
 */
const mayNeedWithdrawal = (compilation: CompilationDocument): boolean =>
  !isOnlySharedByAuthor(compilation) &&
  (Boolean(compilation.sharingUrl || compilation.sharingId || compilation.default) ||
    sharedCopyRequests.wasSent(compilation._id) ||
    !OnlineStatusMonitor.checkIsOnline())

/** The copies of compilations on the server, which anyone with the public link can read. */
export const sharedCopies = {
  publish: sharedCopyRequests.publish,
  /**
   * Makes sure that the shared copy is updated even if the user closes the page immediately after saving a change. Call
   * this before the change is saved, and `refresh` after that.
   */
  async scheduleRefresh(compilationId: string): Promise<void> {
    if (await mayNeedRefresh(compilationId)) await tasks.saveWithin(compilationId, 'refresh', MAX_SAVE_TIME)
  },
  /** Updates the shared copy after a change was saved. Never rejects: if it fails, it is repeated later. */
  async refresh(compilationId: string): Promise<void> {
    if (!(await mayNeedRefresh(compilationId))) return
    await tasks
      .save(compilationId, 'refresh')
      .catch((error) => logger.warn(`The shared copy of ${compilationId} is outdated: ${error}`))
  },
  /**
   * Makes sure that the shared copy of a deleted compilation is removed even if the user closes the page. Call this
   * before the compilation is deleted, and `withdraw` after that, or `scheduleRefresh` if the compilation could not be
   * deleted. A copy that belongs to the author of an imported compilation stays.
   */
  async scheduleWithdrawal(compilation: CompilationDocument): Promise<void> {
    const { _id, sharingId = _id } = compilation
    if (!mayNeedWithdrawal(compilation)) return
    await tasks.saveWithin(_id, { withdraw: sharingId }, MAX_SAVE_TIME)
  },
  /** Removes the shared copy of a deleted compilation. Never rejects: if it fails, it is repeated later. */
  async withdraw(compilationId: string): Promise<void> {
    await tasks.flush(compilationId)
  },
}
