import { expect } from 'vitest'
import type { StoredDocument } from '@/core/StoredDocument'
import type { CreatedSession } from '../../sample/server/sessions/createSession'
import { bypassHeader } from '../../sample/server/testing/forwardRequest'

/**
 * Reads and deletes documents on the document server, even while a test intercepts or blocks the requests of the page.
 */
export interface TestDocumentServer {
  /** Returns the user's documents. `_conflicts` lists revisions that are not merged yet. */
  readDocuments(session: CreatedSession): Promise<StoredDocument[]>
  deleteDocument(session: CreatedSession, document: StoredDocument): Promise<void>
}

/** Returns the document server of a back end. Without `backEndId`, this is the back end that most pages share. */
export function getDocumentServer(origin: string, backEndId = ''): TestDocumentServer {
  async function sendRequest({ user }: CreatedSession, path: string, init?: RequestInit): Promise<unknown> {
    const { user: name, pass, prefix } = user.sync
    const headers = {
      cookie: `sample-server=${backEndId}`,
      authorization: `Basic ${btoa(`${name}:${pass}`)}`,
      [bypassHeader]: 'true',
    }
    const response = await fetch(`${origin}/server/db/${prefix}user_${name}_rw/${path}`, { ...init, headers })
    expect(response.ok).toBe(true)
    return response.json()
  }

  return {
    async readDocuments(session) {
      const result = await sendRequest(session, '_all_docs?include_docs=true&conflicts=true')
      return (result as { rows: { doc: StoredDocument }[] }).rows.map(({ doc }) => doc)
    },
    async deleteDocument(session, { _id, _rev }) {
      await sendRequest(session, `${encodeURIComponent(_id)}?rev=${_rev}`, { method: 'DELETE' })
    },
  }
}
