import { agentStorage } from '@/data/agent/agentStorage'
import { AgentTools } from '@/data/agent/AgentTools'
import { buildCourseDatabaseName } from '@/data/agent/buildCourseDatabaseName'
import { documentIds, documentPrefixes } from '@/data/documents/documentIds'

/** How the local controllers reach the documents on the device. */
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
  /** What comes before the first hyphen, for ids of a known kind. */
  getId: (documentId: string): string =>
    Object.values(documentPrefixes).some((start) => documentId.startsWith(start))
      ? documentId.replace(/-.*/s, '')
      : documentId,
  generateId: AgentTools.guid,
  /** Whose documents are open: another tab may meanwhile have opened those of somebody else. */
  get userId(): string | null {
    return agentStorage.getOwner()
  },
  error: AgentTools.pouch.notFound,
}
