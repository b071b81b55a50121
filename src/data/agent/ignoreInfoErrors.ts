import type { Pouch } from '@/data/agent/loadPouch'

/**
 * Makes `info` resolve even if the server cannot be reached. Replication calls it after each batch of changes, only to
 * count them, and does not catch its errors. If the connection is lost, the other requests of the replication report it.
 */
export function ignoreInfoErrors(remote: Pouch): Pouch {
  const info = remote.info.bind(remote)
  return Object.assign(remote, {
    info: () => info().catch(() => ({ db_name: remote.name, doc_count: 0, update_seq: 0 })),
  })
}
