import { getLogger } from '@/core/logging/Logger'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { agentService, getOwnerId, type Owner } from '@/data/agent/agentService'
import { createWaitingStates } from '@/data/waitingStates'

const PREFIX = 'noteDraft_'

const logger = getLogger('drafts')
const waiting = createWaitingStates('drafts')

/**
 * Half-written texts lie in the local storage, where they outlive a reload and a crash. A sign-out clears it: before
 * that they are put under their writer, who finds them when he is back.
 */
export const drafts = {
  getKey: (id: string): string => PREFIX + id,

  async saveForUser(writer: Owner): Promise<void> {
    const owner = getOwnerId(writer)
    const keys = Object.keys(localStorage).filter((key) => key.startsWith(PREFIX))
    if (!owner || !keys.length) return
    const put = (key: string): Promise<unknown> =>
      waiting.put(owner, key, LocalStorageKeys.getStorageKey(key), (_, newest) => newest)
    await Promise.all(keys.map(put)).catch((error) => logger.warn(`A half-written text is lost: ${error}`))
  },

  async restore(key: string): Promise<void> {
    const owner = agentService.getOwner()
    // Without a database on the device nothing was put aside.
    const draft = owner ? await waiting.read<string>(owner, key).catch(() => undefined) : undefined
    if (!owner || !draft || LocalStorageKeys.getStorageKey(key) !== null) return
    LocalStorageKeys.setStorageKey(key, draft.set)
    await waiting.remove(owner, key, draft.mark)
  },
}
