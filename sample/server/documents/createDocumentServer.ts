import { createHmac, timingSafeEqual } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import expressPouchDB from 'express-pouchdb'
import leveldbAdapter from 'pouchdb-adapter-leveldb'
import memoryAdapter from 'pouchdb-adapter-memory'
import PouchCore from 'pouchdb-core'
import mapReduce from 'pouchdb-mapreduce'
import type { Exchange } from '../http/Exchange'
import { replyJson } from '../http/reply'
import { mayUse } from './mayUse'
import { studySchema, type StudyClassDocument } from './studySchema'

/** What a user needs to reach the own documents. */
export interface Grant {
  user: string
  pass: string
  prefix: string
}

export interface DocumentServer {
  /** Makes the databases of a user when they are missing; the same user always gets the same grant. */
  grantDocuments: (userId: string) => Promise<Grant>
  removeDocuments: (userId: string) => Promise<void>
  /** By the name without the prefix, such as "query" or "course_7". */
  database: (name: string) => PouchDB.Database
  answer: (exchange: Exchange) => Promise<void>
  close: () => Promise<void>
}

const prefix = 'sample-'
const isCourse = (name: string): boolean => name.startsWith('course_')
const Pouch = PouchCore.plugin(leveldbAdapter).plugin(memoryAdapter).plugin(mapReduce)
let memoryServers = 0

function credentials(header = ''): { user: string; pass: string } {
  const [, encoded = ''] = /^Basic (\S+)$/i.exec(header) ?? []
  const [, user = '', pass = ''] = /^([^:]*):(.*)$/s.exec(Buffer.from(encoded, 'base64').toString()) ?? []
  return { user, pass }
}

/**
 * The users' documents behind a check of who asks. Without a folder they live in memory.
 * The secret makes every user's password, so that none is stored.
 */
export async function createDocumentServer(secret: string, folder?: string): Promise<DocumentServer> {
  if (folder) await mkdir(folder, { recursive: true })
  const Databases = Pouch.defaults(
    folder
      ? { adapter: 'leveldb', prefix: join(folder, '/') }
      : { adapter: 'memory', prefix: `memory-${(memoryServers += 1)}-` },
  )
  const application = expressPouchDB({
    mode: 'minimumForPouchDB',
    overrideMode: { exclude: ['routes/temp-views', 'routes/all-dbs', 'routes/session-stub'] },
  })
  await application.setPouchDB(Databases)

  const opened = new Map<string, PouchDB.Database>()
  const database = (name: string): PouchDB.Database => {
    const handle = opened.get(name) ?? new Databases(isCourse(name) ? name : prefix + name)
    opened.set(name, handle)
    return handle
  }
  const passwordOf = (user: string): string => createHmac('sha256', secret).update(user).digest('hex')
  const isPassword = (user: string, pass: string): boolean => {
    const expected = passwordOf(user)
    return pass.length === expected.length && timingSafeEqual(Buffer.from(pass), Buffer.from(expected))
  }
  const userOf = (userId: string): string =>
    createHmac('sha256', secret).update(`id ${userId}`).digest('hex').slice(0, 24)

  async function coursesOf(user: string): Promise<string[]> {
    const { rows } = await database('query').query<StudyClassDocument>('schema/courseByUser', {
      key: user,
      include_docs: true,
    })
    return rows.map(({ doc }) => `course_${doc?.classId}`)
  }

  await database('public').info()
  await database('query').info()
  await database('query')
    .put(studySchema)
    .catch((error: PouchDB.Core.Error) => {
      if (error.status !== 409) throw error
    })

  return {
    database,
    async grantDocuments(userId) {
      const user = userOf(userId)
      await Promise.all([database(`user_${user}`).info(), database(`user_${user}_rw`).info()])
      return { user, pass: passwordOf(user), prefix }
    },
    async removeDocuments(userId) {
      const user = userOf(userId)
      for (const name of [`user_${user}`, `user_${user}_rw`]) {
        await database(name).destroy()
        opened.delete(name)
      }
    },
    async answer({ request, response, method, path }) {
      const [, encodedName = '', operation = ''] = /^\/*([^/]*)\/*(.*)$/s.exec(path) ?? []
      const refuse = (status: 401 | 403 | 404, error: string) => replyJson(response, { error }, status)
      const name = /^[\w-]*$/.test(encodedName) ? encodedName : undefined
      if (name === undefined) return refuse(404, 'not_found')
      if (name !== '') {
        const { user, pass } = credentials(request.headers.authorization)
        if (!isPassword(user, pass)) return refuse(401, 'unauthorized')
        const shortName = name.startsWith(prefix) ? name.slice(prefix.length) : isCourse(name) ? name : ''
        const courses = isCourse(name) ? await coursesOf(user) : []
        if (
          !mayUse(user, { method, database: shortName, operation: decodeURIComponent(operation) }, courses)
        ) {
          return refuse(403, 'forbidden')
        }
      }
      request.url = `/${name}${operation && `/${operation}`}${new URL(request.url ?? '/', 'http://host').search}`
      application(request, response, () => refuse(404, 'not_found'))
    },
    async close() {
      await Promise.all([...opened.values()].map((handle) => handle.close()))
    },
  }
}
