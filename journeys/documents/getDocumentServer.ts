import { expect } from 'vitest'
import type { StoredDocument } from '@/core/StoredDocument'
import type { CreatedSession } from '../../sample/server/sessions/createSession'
import { bypassHeader } from '../../sample/server/testing/forwardRequest'

export interface TestDocumentServer {
  /** The user's documents with their conflicts, past all that a test does to the answers. */
  readDocuments(session: CreatedSession): Promise<StoredDocument[]>
  deleteDocument(session: CreatedSession, document: StoredDocument): Promise<void>
}

/** The document server at an address; the room is the cookie of the browser profiles that it serves. */
export function getDocumentServer(origin: string, room = ''): TestDocumentServer {
  async function ask({ user }: CreatedSession, path: string, init?: RequestInit): Promise<unknown> {
    const { user: name, pass, prefix } = user.sync
    const headers = {
      cookie: `sample-server=${room}`,
      authorization: `Basic ${btoa(`${name}:${pass}`)}`,
      [bypassHeader]: 'true',
    }
    const response = await fetch(`${origin}/server/db/${prefix}user_${name}_rw/${path}`, { ...init, headers })
    expect(response.ok).toBe(true)
    return response.json()
  }

  return {
    async readDocuments(session) {
      const answer = await ask(session, '_all_docs?include_docs=true&conflicts=true')
      return (answer as { rows: { doc: StoredDocument }[] }).rows.map(({ doc }) => doc)
    },
    async deleteDocument(session, { _id, _rev }) {
      await ask(session, `${encodeURIComponent(_id)}?rev=${_rev}`, { method: 'DELETE' })
    },
  }
}
