import { AgentDatabase } from '@/data/agent/AgentDatabase'
import type { Pouch } from '@/data/agent/loadPouch'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import type { DocumentServer } from './createDocumentServer'

/** A user's documents as the device's own controllers take them. */
export async function createDocumentContext(
  documents: DocumentServer,
  userId: string,
): Promise<DocumentContext> {
  const { user } = await documents.getSyncCredentials(userId)
  const open = (name: string, options = {}) => {
    const pouch = documents.getDatabase(name) as unknown as Pouch
    const server = { open: () => pouch, maxAge: 0 }
    return new AgentDatabase({ customDbName: name, open: () => pouch, server, ...options })
  }
  return {
    userRW: open(`user_${user}_rw`, { suffix: `_${user}`, addsSuffix: true }),
    query: open('query'),
    owner: user,
    destroyLocalDB: async () => undefined,
  }
}
