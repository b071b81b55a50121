import type { StoredDocument } from '@/core/StoredDocument'
import { isNotFound } from '@/data/agent/agentFailures'
import type { Pouch } from '@/data/agent/loadPouch'

/** Never replicated: a database says itself whose it is, whatever the browser's other storage remembers. */
const OWNER_ID = '_local/owner'

interface OwnerDocument extends StoredDocument {
  owner: string
  /** Some of the owner's documents still lie aside. */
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
