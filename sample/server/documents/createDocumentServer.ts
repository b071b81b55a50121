import type { IncomingMessage } from 'node:http'
import { createHmac, timingSafeEqual } from 'node:crypto'
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import expressPouchDB from 'express-pouchdb'
import leveldbAdapter from 'pouchdb-adapter-leveldb'
import memoryAdapter from 'pouchdb-adapter-memory'
import PouchCore from 'pouchdb-core'
import mapReduce from 'pouchdb-mapreduce'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'
import type { HttpExchange } from '../http/HttpExchange'
import { readBody } from '../http/readBody'
import { sendJson } from '../http/sendResponse'
import { HttpError } from '../http/HttpError'
import { parseJson } from '../rest/parseJson'
import type { SampleState } from '../state/SampleState'
import { isRequestAllowed } from './isRequestAllowed'
import { preventReadCrash } from './preventReadCrash'
import { rejectUnsafeWrites } from './rejectUnsafeWrites'
import { autoClosingLevel } from './autoClosingLevel'
import { studySchema, type StudyClassDocument } from './studySchema'

export interface DocumentServer {
  /** Makes the databases of a user when they are missing; the same user always gets the same grant. */
  getSyncCredentials: (userId: string) => Promise<SyncCredentials>
  deleteDatabases: (userId: string) => Promise<void>
  /** The next grant holds new ones; the old ones open nothing any more. */
  changeCredentials: (userId: string) => void
  /** By the name without the prefix, such as "query" or "course_7". */
  getDatabase: (name: string) => PouchDB.Database
  handleRequest: (exchange: HttpExchange) => Promise<void>
  close: () => Promise<void>
}

const prefix = 'sample-'
const isCourse = (name: string): boolean => name.startsWith('course_')
const Pouch = PouchCore.plugin(leveldbAdapter).plugin(memoryAdapter).plugin(mapReduce)
const refusals = { 401: 'unauthorized', 403: 'forbidden', 413: 'too_large' }
const megabyte = 1024 * 1024
/** Many documents travel together. */
const maxBytes = 16 * megabyte
/** What one user can send until the server starts anew. */
const maxBytesOfUser = 1024 * megabyte
let memoryServers = 0

const shortName = (stored: string): string => {
  if (isCourse(stored)) return stored
  return stored.startsWith(prefix) ? stored.slice(prefix.length) : ''
}

function credentials(header = ''): { user: string; pass: string } {
  const [, encoded = ''] = /^Basic (\S+)$/i.exec(header) ?? []
  const [, user = '', pass = ''] = /^([^:]*):(.*)$/s.exec(Buffer.from(encoded, 'base64').toString()) ?? []
  return { user, pass }
}

const isListOfTexts = (value: unknown): boolean =>
  Array.isArray(value) && value.every((entry) => typeof entry === 'string')

/** The protocol's part ends the process on a body that it cannot read, so it gets one that is read already. */
async function readDocuments(request: IncomingMessage, operation: string): Promise<void> {
  const { 'content-type': type = 'application/json', 'content-length': length = '0' } = request.headers
  if (!/^application\/json\b/i.test(type)) throw new HttpError(400, 'Documents travel as JSON.')
  if (length === '0') return
  const body = parseJson((await readBody(request, maxBytes)).toString())
  if (typeof body !== 'object' || body === null) throw new HttpError(400, 'This is not a JSON object.')
  if (operation.startsWith('_revs_diff') && !Object.values(body).every(isListOfTexts)) {
    throw new HttpError(400, 'These are no lists of revisions.')
  }
  Object.assign(request, { body, _body: true })
}

/**
 * The users' documents behind a check of who asks. Without a folder they live in memory.
 * The secret makes every user's password, so that none is stored.
 */
export async function createDocumentServer(
  state: Pick<SampleState, 'secret' | 'changedCredentials'>,
  folder?: string,
): Promise<DocumentServer> {
  const { secret } = state
  if (folder) await mkdir(folder, { recursive: true })
  const Databases = Pouch.defaults(
    folder
      ? { adapter: 'leveldb', prefix: join(folder, '/') }
      : { adapter: 'memory', prefix: `memory-${(memoryServers += 1)}-` },
  )
  const names = new Set(folder && (await readdir(folder)))
  const opened = new Map<string, PouchDB.Database>()
  const open = (storedName: string): PouchDB.Database => {
    const existing = opened.get(storedName)
    if (existing) return existing
    const isOfUser = storedName.startsWith(`${prefix}user_`)
    // The others stay open: by their lock another server finds out that this state is in use.
    const handle = new Databases(storedName, isOfUser && folder ? { db: autoClosingLevel } : {})
    preventReadCrash(handle)
    if (isOfUser) rejectUnsafeWrites(handle)
    opened.set(storedName, handle)
    names.add(storedName)
    return handle
  }
  const getDatabase = (name: string): PouchDB.Database => open(isCourse(name) ? name : prefix + name)

  const application = expressPouchDB({
    mode: 'minimumForPouchDB',
    overrideMode: { exclude: ['routes/temp-views', 'routes/all-dbs', 'routes/session-stub'] },
  })
  // The protocol's part shares these handles; it would open others, and learn of a new database too late.
  await application.setPouchDB(
    Object.assign(Databases, {
      __dbCacheMap: { get: open },
      async allDbs(done?: (error: null, names: string[]) => void) {
        done?.(null, [...names])
        return [...names]
      },
    }),
  )

  const passwordOf = (user: string): string =>
    createHmac('sha256', secret)
      .update(`${user} ${state.changedCredentials[user] ?? 0}`)
      .digest('hex')
  const isPassword = (user: string, pass: string): boolean => {
    const expected = passwordOf(user)
    return pass.length === expected.length && timingSafeEqual(Buffer.from(pass), Buffer.from(expected))
  }
  const userOf = (userId: string): string =>
    createHmac('sha256', secret).update(`id ${userId}`).digest('hex').slice(0, 24)

  async function coursesOf(user: string): Promise<string[]> {
    const { rows } = await getDatabase('query').query<StudyClassDocument>('schema/courseByUser', {
      key: user,
      include_docs: true,
    })
    return rows.map(({ doc }) => `course_${doc?.classId}`)
  }

  const sentBytes = new Map<string, number>()

  /** Whoever does not tell the size of a body may send none. */
  function isTooLarge(user: string, { headers }: IncomingMessage): boolean {
    const bytes = headers['transfer-encoding'] ? Infinity : Number(headers['content-length'] ?? 0)
    const sum = (sentBytes.get(user) ?? 0) + bytes
    if (bytes > maxBytes || sum > maxBytesOfUser) return true
    sentBytes.set(user, sum)
    return false
  }

  async function findRefusal(
    request: IncomingMessage,
    name: string,
    path: string,
  ): Promise<keyof typeof refusals | undefined> {
    const { user, pass } = credentials(request.headers.authorization)
    if (!isPassword(user, pass)) return 401
    const courses = isCourse(name) ? await coursesOf(user) : []
    const { method = 'GET' } = request
    const fields = [...new URL(request.url ?? '/', 'http://localhost').searchParams.keys()]
    const asked = { method, database: shortName(name), operation: decodeURIComponent(path), fields }
    if (!isRequestAllowed(user, asked, courses)) return 403
    return isTooLarge(user, request) ? 413 : undefined
  }

  await getDatabase('public').info()
  await getDatabase('query').info()
  await getDatabase('query')
    .put(studySchema)
    .catch((error: PouchDB.Core.Error) => {
      if (error.status !== 409) throw error
    })

  return {
    getDatabase,
    async getSyncCredentials(userId) {
      const user = userOf(userId)
      await Promise.all([getDatabase(`user_${user}`).info(), getDatabase(`user_${user}_rw`).info()])
      return { user, pass: passwordOf(user), prefix }
    },
    async deleteDatabases(userId) {
      const user = userOf(userId)
      for (const name of [`user_${user}`, `user_${user}_rw`]) {
        await getDatabase(name).destroy()
        opened.delete(prefix + name)
        names.delete(prefix + name)
      }
    },
    changeCredentials(userId) {
      const user = userOf(userId)
      state.changedCredentials[user] = (state.changedCredentials[user] ?? 0) + 1
    },
    async handleRequest({ request, response, path }) {
      const [, name = '', operation = ''] = /^\/*([^/]*)\/*(.*)$/s.exec(path) ?? []
      const refusal = name === '' ? undefined : await findRefusal(request, name, operation)
      if (refusal) return sendJson(response, { error: refusals[refusal] }, refusal)
      await readDocuments(request, operation)
      const { search } = new URL(request.url ?? '/', 'http://localhost')
      request.url = `/${name}${operation && `/${operation}`}${search}`
      application(request, response, () => sendJson(response, { error: 'not_found' }, 404))
    },
    /** Those in memory go by themselves; replications that are still at work would meet them closed. */
    async close() {
      if (folder) await Promise.all([...opened.values()].map((handle) => handle.close()))
    },
  }
}
