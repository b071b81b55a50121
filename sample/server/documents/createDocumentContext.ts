import { AgentDatabase } from '@/data/agent/AgentDatabase'
import type { Pouch } from '@/data/agent/loadPouch'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import type { DocumentServer } from './createDocumentServer'

/**
 * Returns the user's databases on this server as a `DocumentContext`. With it, the server can run the same request
 * handlers as the application on a device.
 */
export async function createDocumentContext(
  documents: DocumentServer,
  userId: string,
): Promise<DocumentContext> {
  const { user } = await documents.getSyncCredentials(userId)
  const openAgentDatabase = (name: string, options = {}) => {
    const pouch = documents.getDatabase(name) as unknown as Pouch
    // A device loads missing documents from the database `server`. This is the server, so both are the same database.
    const server = { open: () => pouch, maxAge: 0 }
    return new AgentDatabase({ customDbName: name, open: () => pouch, server, ...options })
  }
  return {
    userRW: openAgentDatabase(`user_${user}_rw`, { suffix: `_${user}`, addsSuffix: true }),
    query: openAgentDatabase('query'),
    owner: user,
    destroyLocalDB: async () => undefined,
  }
}
