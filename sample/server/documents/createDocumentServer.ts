import type { IncomingMessage } from 'node:http'
import expressPouchDB from 'express-pouchdb'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'
import type { HttpExchange } from '../http/HttpExchange'
import { sendJson } from '../http/sendResponse'
import type { SampleState } from '../state/SampleState'
import { createDatabases } from './createDatabases'
import { createUserCredentials } from './createUserCredentials'
import { databasePrefix, isClassDatabase, removePrefix, toStoredDatabaseName } from './databaseNames'
import { isRequestAllowed } from './isRequestAllowed'
import { createBodyLimit, parseBody } from './requestBodies'
import { studySchema, type StudyClassDocument } from './studySchema'

export interface DocumentServer {
  /** Returns the user's name and password for this server. Creates their databases if they are missing. */
  getSyncCredentials: (userId: string) => Promise<SyncCredentials>
  deleteDatabases: (userId: string) => Promise<void>
  /** Gives the user another password, so that devices with the old one lose access. */
  changeCredentials: (userId: string) => void
  /** Opens a database. The name has no prefix, for example "query" or "course_7". */
  getDatabase: (name: string) => PouchDB.Database
  /** Answers a request of the replication protocol. */
  handleRequest: (exchange: HttpExchange) => Promise<void>
  close: () => Promise<void>
}

/** The error codes of CouchDB, by HTTP status. */
const errorCodes = { 401: 'unauthorized', 403: 'forbidden', 413: 'too_large' }

function parseBasicAuthorization(header = ''): { user: string; pass: string } {
  const [, encoded = ''] = /^Basic (\S+)$/i.exec(header) ?? []
  const [, user = '', pass = ''] = /^([^:]*):(.*)$/s.exec(Buffer.from(encoded, 'base64').toString()) ?? []
  return { user, pass }
}

/** The application expects two databases for each user. This server stores documents only in the second one. */
const getUserDatabaseNames = (userName: string): string[] => [`user_${userName}`, `user_${userName}_rw`]

/** Stores the study schema when the server starts for the first time. */
async function ensureStudySchema(queryDatabase: PouchDB.Database): Promise<void> {
  await queryDatabase.put(studySchema).catch((error: PouchDB.Core.Error) => {
    const isAlreadyStored = error.status === 409
    if (!isAlreadyStored) throw error
  })
}

/**
 * Creates the server with which the users' documents are replicated. Each request is checked before express-pouchdb
 * answers it. Without a folder, the documents are stored in memory.
 */
export async function createDocumentServer(
  state: Pick<SampleState, 'secret' | 'changedCredentials'>,
  folder?: string,
): Promise<DocumentServer> {
  const credentials = createUserCredentials(state)
  const acceptBody = createBodyLimit()
  const databases = await createDatabases(folder)
  const getDatabase = (name: string): PouchDB.Database => databases.open(toStoredDatabaseName(name))

  const application = expressPouchDB({
    mode: 'minimumForPouchDB',
    // Temporary views are functions that would run on the server, the list of databases contains the names of other
    // users, and the stub for sessions says that everyone is an administrator.
    overrideMode: { exclude: ['routes/temp-views', 'routes/all-dbs', 'routes/session-stub'] },
  })
  await application.setPouchDB(databases.Pouch)

  // Creates the databases that all users share.
  await getDatabase('public').info()
  await getDatabase('query').info()
  await ensureStudySchema(getDatabase('query'))

  async function listClassDatabases(user: string): Promise<string[]> {
    const { rows } = await getDatabase('query').query<StudyClassDocument>('schema/courseByUser', {
      key: user,
      include_docs: true,
    })
    return rows.map(({ doc }) => `course_${doc?.classId}`)
  }

  /**
   * Checks whether a request is allowed, and counts its size. Returns undefined if it is allowed, otherwise the HTTP
   * status of the error. `operation` is the path after the database name, such as "_changes" or the id of a document.
   */
  async function findErrorStatus(
    request: IncomingMessage,
    storedName: string,
    operation: string,
  ): Promise<keyof typeof errorCodes | undefined> {
    const { user, pass } = parseBasicAuthorization(request.headers.authorization)
    if (!credentials.isPasswordCorrect(user, pass)) return 401
    const documentRequest = {
      method: request.method ?? 'GET',
      database: removePrefix(storedName),
      // Decoded, because "%5Fdesign" means "_design". An encoded database name is not decoded, so it is always refused.
      operation: decodeURIComponent(operation),
      queryParameters: [...new URL(request.url ?? '/', 'http://localhost').searchParams.keys()],
    }
    const classDatabases = isClassDatabase(storedName) ? await listClassDatabases(user) : []
    if (!isRequestAllowed(user, documentRequest, classDatabases)) return 403
    // This has to be the last check, because it counts the size of each accepted body.
    if (!acceptBody(user, request)) return 413
    return undefined
  }

  return {
    getDatabase,
    async getSyncCredentials(userId) {
      const user = credentials.getUserName(userId)
      await Promise.all(getUserDatabaseNames(user).map((name) => getDatabase(name).info()))
      return { user, pass: credentials.getPassword(user), prefix: databasePrefix }
    },
    async deleteDatabases(userId) {
      const names = getUserDatabaseNames(credentials.getUserName(userId))
      for (const name of names) await databases.delete(toStoredDatabaseName(name))
    },
    changeCredentials: (userId) => credentials.changePassword(credentials.getUserName(userId)),
    async handleRequest({ request, response, path }) {
      const [, storedName = '', operation = ''] = /^\/*([^/]*)\/*(.*)$/s.exec(path) ?? []
      // Without a database name, the request is for information about the server, which needs no permission.
      const needsPermission = storedName !== ''
      const errorStatus = needsPermission ? await findErrorStatus(request, storedName, operation) : undefined
      if (errorStatus) return sendJson(response, { error: errorCodes[errorStatus] }, errorStatus)
      await parseBody(request, operation)
      // express-pouchdb expects the URL without the path of the document server.
      const { search } = new URL(request.url ?? '/', 'http://localhost')
      request.url = `/${storedName}${operation && `/${operation}`}${search}`
      application(request, response, () => sendJson(response, { error: 'not_found' }, 404))
    },
    async close() {
      // Closing databases in memory would only disturb running replications.
      if (folder) await databases.closeAll()
    },
  }
}
