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

export const readOwnerMark = (pouch: Pouch): Promise<OwnerDocument | undefined> =>
  pouch.get<OwnerDocument>(OWNER_ID).catch((error) => {
    if (isNotFound(error)) return undefined
    throw error
  })

export const readOwner = async (pouch: Pouch): Promise<string | undefined> =>
  (await readOwnerMark(pouch))?.owner

export async function writeOwner(pouch: Pouch, owner: string, isIncomplete = false): Promise<void> {
  await pouch.put({ ...(await readOwnerMark(pouch)), _id: OWNER_ID, owner, isIncomplete })
}
