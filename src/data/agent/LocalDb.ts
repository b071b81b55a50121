import { agentStorage } from '@/data/agent/agentStorage'
import { AgentTools } from '@/data/agent/AgentTools'
import { buildCourseDatabaseName } from '@/data/agent/buildCourseDatabaseName'
import { documentIds, documentPrefixes } from '@/data/documents/documentIds'

/**
 * Access to the documents on the device. `localAgent` passes the databases from here to the functions that answer
 * requests. The application does not use the other properties at present.
 */
export const LocalDb = {
  public: agentStorage.db.public,
  query: agentStorage.db.query,
  user: agentStorage.db.user,
  userRW: agentStorage.db.userRW,
  course: agentStorage.db.course(buildCourseDatabaseName),
  initSync: agentStorage.initSync,
  stopSync: agentStorage.stopSync,
  initCopy: agentStorage.initCopy,
  destroyLocalDB: agentStorage.destroyLocalDB,
  setUserInfo: agentStorage.setUserInfo,
  id: documentIds,
  prefix: documentPrefixes,
  name: { course: buildCourseDatabaseName },
  /** Returns the part before the first hyphen if the id starts with a known prefix, else the whole id. */
  getId: (documentId: string): string =>
    Object.values(documentPrefixes).some((prefix) => documentId.startsWith(prefix))
      ? documentId.replace(/-.*/s, '')
      : documentId,
  generateId: AgentTools.guid,
  /** The owner of the documents that are open in this tab. Another tab may have opened those of another user. */
  get userId(): string | null {
    return agentStorage.getOwner()
  },
  error: AgentTools.pouch.notFound,
}
