import { getLogger } from '@/core/logging/Logger'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { agentService, getOwnerId, type Owner } from '@/data/agent/agentService'
import { createWaitingStates } from '@/data/waitingStates'

const PREFIX = 'noteDraft_'

const logger = getLogger('drafts')
const waitingDrafts = createWaitingStates('drafts')

/**
 * Notes that the user has not finished writing. They are in local storage, where they survive a reload or a crash. A
 * sign-out clears local storage. Before that, the drafts are copied to the user's waiting states, so that the user
 * finds them after signing in again.
 */
export const drafts = {
  getKey: (id: string): string => PREFIX + id,

  async saveForUser(user: Owner): Promise<void> {
    const owner = getOwnerId(user)
    const keys = Object.keys(localStorage).filter((key) => key.startsWith(PREFIX))
    if (!owner || !keys.length) return
    const save = (key: string): Promise<unknown> =>
      waitingDrafts.put(owner, key, LocalStorageKeys.getStorageKey(key), (_, newest) => newest)
    await Promise.all(keys.map(save)).catch((error) => logger.warn(`An unfinished text is lost: ${error}`))
  },

  /** Moves a draft back to local storage, unless a newer one is there. */
  async restore(key: string): Promise<void> {
    const owner = agentService.getOwner()
    // Reading fails if the browser has no IndexedDB. Then no draft was saved either.
    const draft = owner ? await waitingDrafts.read<string>(owner, key).catch(() => undefined) : undefined
    if (!owner || !draft || LocalStorageKeys.getStorageKey(key) !== null) return
    LocalStorageKeys.setStorageKey(key, draft.set)
    await waitingDrafts.remove(owner, key, draft.mark)
  },
}
