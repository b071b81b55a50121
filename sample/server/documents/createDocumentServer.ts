import { mkdir, readdir } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { join } from 'node:path'
import expressPouchDB from 'express-pouchdb'
import leveldbAdapter from 'pouchdb-adapter-leveldb'
import memoryAdapter from 'pouchdb-adapter-memory'
import PouchCore from 'pouchdb-core'
import mapReduce from 'pouchdb-mapreduce'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'
import { HttpError } from '../http/HttpError'
import type { HttpExchange } from '../http/HttpExchange'
import { readBody } from '../http/readBody'
import { sendJson } from '../http/sendResponse'
import { parseJson } from '../rest/parseJson'
import type { SampleState } from '../state/SampleState'
import { autoClosingLevel } from './autoClosingLevel'
import { createUserCredentials } from './createUserCredentials'
import { isRequestAllowed } from './isRequestAllowed'
import { preventReadCrash } from './preventReadCrash'
import { rejectUnsafeWrites } from './rejectUnsafeWrites'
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

/** The start of all database names, except those of study classes. */
const prefix = 'sample-'
const isClassDatabase = (name: string): boolean => name.startsWith('course_')
const Pouch = PouchCore.plugin(leveldbAdapter).plugin(memoryAdapter).plugin(mapReduce)
/** The error codes of CouchDB, by HTTP status. */
const errorCodes = { 401: 'unauthorized', 403: 'forbidden', 413: 'too_large' }
const megabyte = 1024 * 1024
/** Replication sends many documents in one request. */
const maxBodyBytes = 16 * megabyte
/** The limit for everything that a user sends until the server restarts. */
const maxBytesPerUser = 1024 * megabyte
let memoryServerCount = 0

/** Returns the name without the prefix, or an empty string if the prefix is missing. */
function removePrefix(storedName: string): string {
  if (isClassDatabase(storedName)) return storedName
  return storedName.startsWith(prefix) ? storedName.slice(prefix.length) : ''
}

function parseBasicAuthorization(header = ''): { user: string; pass: string } {
  const [, encoded = ''] = /^Basic (\S+)$/i.exec(header) ?? []
  const [, user = '', pass = ''] = /^([^:]*):(.*)$/s.exec(Buffer.from(encoded, 'base64').toString()) ?? []
  return { user, pass }
}

const isStringList = (value: unknown): boolean =>
  Array.isArray(value) && value.every((entry) => typeof entry === 'string')

/**
 * Parses the body of a request and stores it in `request.body`. express-pouchdb would crash the server if it could not
 * parse a body. The field `_body` tells it that this has already been done.
 */
async function parseBody(request: IncomingMessage, operation: string): Promise<void> {
  const { 'content-type': type = 'application/json', 'content-length': length = '0' } = request.headers
  if (!/^application\/json\b/i.test(type)) {
    throw new HttpError(400, 'The Content-Type must be application/json.')
  }
  if (length === '0') return
  const body = parseJson((await readBody(request, maxBodyBytes)).toString())
  if (typeof body !== 'object' || body === null) {
    throw new HttpError(400, 'The request body must be a JSON object.')
  }
  if (operation.startsWith('_revs_diff') && !Object.values(body).every(isStringList)) {
    throw new HttpError(400, 'Each value must be a list of revision ids.')
  }
  Object.assign(request, { body, _body: true })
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
  if (folder) await mkdir(folder, { recursive: true })
  const Databases = Pouch.defaults(
    folder
      ? { adapter: 'leveldb', prefix: join(folder, '/') }
      : { adapter: 'memory', prefix: `memory-${(memoryServerCount += 1)}-` },
  )
  const storedNames = new Set(folder && (await readdir(folder)))
  const openDatabases = new Map<string, PouchDB.Database>()

  function openDatabase(storedName: string): PouchDB.Database {
    const existing = openDatabases.get(storedName)
    if (existing) return existing
    const isUserDatabase = storedName.startsWith(`${prefix}user_`)
    // The databases that all users share stay open. Their lock tells a second server that this state folder is in use.
    const database = new Databases(storedName, isUserDatabase && folder ? { db: autoClosingLevel } : {})
    preventReadCrash(database)
    if (isUserDatabase) rejectUnsafeWrites(database)
    openDatabases.set(storedName, database)
    storedNames.add(storedName)
    return database
  }
  const getDatabase = (name: string): PouchDB.Database =>
    openDatabase(isClassDatabase(name) ? name : prefix + name)

  const application = expressPouchDB({
    mode: 'minimumForPouchDB',
    overrideMode: { exclude: ['routes/temp-views', 'routes/all-dbs', 'routes/session-stub'] },
  })
  // Makes express-pouchdb use the databases that are already open. Otherwise, it would open them a second time, and
  // notice new databases too late.
  await application.setPouchDB(
    Object.assign(Databases, {
      __dbCacheMap: { get: openDatabase },
      async allDbs(done?: (error: null, names: string[]) => void) {
        done?.(null, [...storedNames])
        return [...storedNames]
      },
    }),
  )

  async function listClassDatabases(user: string): Promise<string[]> {
    const { rows } = await getDatabase('query').query<StudyClassDocument>('schema/courseByUser', {
      key: user,
      include_docs: true,
    })
    return rows.map(({ doc }) => `course_${doc?.classId}`)
  }

  const sentBytes = new Map<string, number>()

  /**
   * Adds the size of a request to what the user has already sent. Returns false if the request is too large. That
   * includes every request with `Transfer-Encoding`, because it does not say how large it is.
   */
  function countSentBytes(user: string, { headers }: IncomingMessage): boolean {
    const bytes = headers['transfer-encoding'] ? Infinity : Number(headers['content-length'] ?? 0)
    const sum = (sentBytes.get(user) ?? 0) + bytes
    if (bytes > maxBodyBytes || sum > maxBytesPerUser) return false
    sentBytes.set(user, sum)
    return true
  }

  /** Checks whether a request is allowed. Returns undefined if it is, otherwise the HTTP status of the error. */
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
      operation: decodeURIComponent(operation),
      queryParameters: [...new URL(request.url ?? '/', 'http://localhost').searchParams.keys()],
    }
    const classDatabases = isClassDatabase(storedName) ? await listClassDatabases(user) : []
    if (!isRequestAllowed(user, documentRequest, classDatabases)) return 403
    return countSentBytes(user, request) ? undefined : 413
  }

  // Creates the databases that all users share.
  await getDatabase('public').info()
  await getDatabase('query').info()
  await getDatabase('query')
    .put(studySchema)
    .catch((error: PouchDB.Core.Error) => {
      // Status 409: the document was stored when the server started for the first time.
      if (error.status !== 409) throw error
    })

  return {
    getDatabase,
    async getSyncCredentials(userId) {
      const user = credentials.getUserName(userId)
      await Promise.all([getDatabase(`user_${user}`).info(), getDatabase(`user_${user}_rw`).info()])
      return { user, pass: credentials.getPassword(user), prefix }
    },
    async deleteDatabases(userId) {
      const user = credentials.getUserName(userId)
      for (const name of [`user_${user}`, `user_${user}_rw`]) {
        await getDatabase(name).destroy()
        openDatabases.delete(prefix + name)
        storedNames.delete(prefix + name)
      }
    },
    changeCredentials: (userId) => credentials.changePassword(credentials.getUserName(userId)),
    async handleRequest({ request, response, path }) {
      const [, storedName = '', operation = ''] = /^\/*([^/]*)\/*(.*)$/s.exec(path) ?? []
      const errorStatus =
        storedName === '' ? undefined : await findErrorStatus(request, storedName, operation)
      if (errorStatus) return sendJson(response, { error: errorCodes[errorStatus] }, errorStatus)
      await parseBody(request, operation)
      const { search } = new URL(request.url ?? '/', 'http://localhost')
      request.url = `/${storedName}${operation && `/${operation}`}${search}`
      application(request, response, () => sendJson(response, { error: 'not_found' }, 404))
    },
    /**
     * Closes the databases that are stored in files. Closing those in memory would only disturb running replications.
     */
    async close() {
      if (folder) await Promise.all([...openDatabases.values()].map((database) => database.close()))
    },
  }
}
