import type { StoredDocument } from '@/core/StoredDocument'
import { isNotFound } from '@/data/agent/agentFailures'
import type { Pouch } from '@/data/agent/loadPouch'

/**
 * The owner is stored in the database itself, because the browser may lose local storage separately. PouchDB never
 * replicates documents whose id starts with "_local/".
 */
export const OWNER_ID = '_local/owner'

interface OwnerDocument extends StoredDocument {
  owner: string
  /** True until the owner's unsent documents have been copied back to this database. */
  isIncomplete?: boolean
}

export const loadOwnerDocument = (pouch: Pouch): Promise<OwnerDocument | undefined> =>
  pouch.get<OwnerDocument>(OWNER_ID).catch((error) => {
    if (isNotFound(error)) return undefined
    throw error
  })

export const loadOwner = async (pouch: Pouch): Promise<string | undefined> =>
  (await loadOwnerDocument(pouch))?.owner

export async function saveOwner(pouch: Pouch, owner: string, isIncomplete = false): Promise<void> {
  await pouch.put({ ...(await loadOwnerDocument(pouch)), _id: OWNER_ID, owner, isIncomplete })
}
