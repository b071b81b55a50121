import type { StoredDocument } from '@/core/StoredDocument'
import { isConflict, isNotFound } from '@/data/agent/agentFailures'
import type { Pouch } from '@/data/agent/loadPouch'

/**
 * The document that says which changes were sent. PouchDB never replicates documents whose id starts with "_local/".
 */
const SENT_ID = '_local/sent'

interface SentState extends StoredDocument {
  /**
   * The number of the last change that the document server has. Undefined until the first replication is complete.
   */
  sequence?: number
  /** Whether the server has refused a document. Then `sequence` does not show which documents it has. */
  isRefused?: boolean
}

const loadSentState = (pouch: Pouch): Promise<SentState> =>
  pouch.get<SentState>(SENT_ID).catch((error) => {
    if (!isNotFound(error)) throw error
    return { _id: SENT_ID }
  })

export async function saveSentState(
  pouch: Pouch,
  state: Pick<SentState, 'sequence' | 'isRefused'>,
): Promise<void> {
  try {
    await pouch.put({ ...(await loadSentState(pouch)), ...state })
  } catch (error) {
    // Another call, possibly in another tab, has changed the document in the meantime, so this one tries again.
    if (!isConflict(error)) throw error
    await saveSentState(pouch, state)
  }
}

/**
 * Copies the documents that the server does not have, so that the others can be deleted when the user signs out while
 * the server is unreachable. Returns false if it is not known which documents these are, or if copying has failed.
 */
export async function copyUnsentDocuments(pouch: Pouch, openCopy: () => Pouch): Promise<boolean> {
  const { sequence, isRefused } = await loadSentState(pouch)
  if (sequence === undefined || isRefused) return false
  const { results } = await pouch.changes({ since: sequence })
  if (!results.length) return true
  const copied = await pouch.replicate.to(openCopy(), { doc_ids: results.map(({ id }) => id) })
  return copied.ok && !copied.doc_write_failures
}
