import type { StoredDocument } from '@/core/StoredDocument'
import { isNotFound } from '@/data/agent/agentFailures'
import type { Pouch } from '@/data/agent/loadPouch'

/** Never replicated: up to which change the document server has this database. */
const SENT_ID = '_local/sent'

interface SentMark extends StoredDocument {
  sequence?: number
  /** The server has refused a document, which may wait anywhere below. */
  isRefused?: boolean
}

const readMark = (pouch: Pouch): Promise<SentMark> =>
  pouch.get<SentMark>(SENT_ID).catch((error) => {
    if (!isNotFound(error)) throw error
    return { _id: SENT_ID }
  })

/** One at a time. */
export async function saveSentState(
  pouch: Pouch,
  news: Pick<SentMark, 'sequence' | 'isRefused'>,
): Promise<void> {
  await pouch.put({ ...(await readMark(pouch)), ...news })
}

/**
 * Without a server only what it lacks may stay when its owner signs out: that is kept aside until he is back.
 * Whether all the rest can go; nobody knows that of a database that was never in step.
 */
export async function copyUnsentDocuments(pouch: Pouch, openCopy: () => Pouch): Promise<boolean> {
  const { sequence, isRefused } = await readMark(pouch)
  if (sequence === undefined || isRefused) return false
  const { results } = await pouch.changes({ since: sequence })
  if (!results.length) return true
  const copied = await pouch.replicate.to(openCopy(), { doc_ids: results.map(({ id }) => id) })
  return copied.ok && !copied.doc_write_failures
}
