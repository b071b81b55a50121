import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentEvents } from '@/data/agent/agentEvents'
import { createFailure, isNotFound, notFound } from '@/data/agent/agentFailures'
import { crc32 } from '@/data/agent/crc32'
import { documentDiff } from '@/data/agent/documentDiff'
import { MySet } from '@/data/agent/MySet'

type Fields = Record<string, unknown>
type ReadableDatabase = { get(id: string): Promise<object> }

function guid(): string {
  const groups = Array.from(crypto.getRandomValues(new Uint16Array(8)), (group) =>
    group.toString(16).padStart(4, '0'),
  )
  return groups.join('').replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

/** Returns the value at a path such as "user.active". If a value on the way is falsy, returns that value. */
function getValue(record: unknown, path: string): unknown {
  let value = record
  for (const key of path.split('.')) {
    if (!value) return value
    value = (value as Fields)[key]
  }
  return value
}

function setValue(record: Fields = {}, path: string, value: unknown): Fields {
  const keys = path.split('.')
  const last = keys.pop() ?? ''
  let target = record
  for (const key of keys) target = (target[key] ??= {}) as Fields
  target[last] = value
  return record
}

/**
 * Returns a function that keeps the elements with the values of the filter. Its keys are paths, as for `getValue`. A
 * falsy value in the filter matches every element.
 */
const filterData =
  (filter: Fields) =>
  <T>(list: readonly T[] = []): T[] =>
    list.filter((element) =>
      Object.entries(filter).every(([path, value]) => !value || getValue(element, path) === value),
    )

const extractDocs = <T>({ rows = [] }: { rows?: readonly { doc?: T | null }[] }): T[] =>
  rows.flatMap(({ doc }) => (doc ? [doc] : []))

/**
 * Returns an error handler that returns the fallback if a document is missing, and throws all other errors. If the
 * fallback is a function, it is called only once.
 */
function createNotFoundHandler<T>(fallback: T | (() => T)): (error: unknown) => T
function createNotFoundHandler(): (error: unknown) => null
function createNotFoundHandler(fallback: unknown = null): (error: unknown) => unknown {
  let isValueReady = typeof fallback !== 'function'
  let value = fallback
  return (error) => {
    if (!isNotFound(error)) throw error
    if (!isValueReady) value = (fallback as () => unknown)()
    isValueReady = true
    return value
  }
}

/** Returns the document from each database, or null where it cannot be read. Throws if no database has it. */
async function getDocs(id: string, databases: readonly ReadableDatabase[]): Promise<(object | null)[]> {
  const documents = await Promise.all(databases.map((database) => database.get(id).catch(() => null)))
  if (documents.some((document) => document)) return documents
  throw notFound(id)
}

/** Returns the id of the saved document, or that of the first one if several were saved. */
function onSuccess(result: { id?: string } | { id?: string }[]): string {
  return (Array.isArray(result) ? result[0]?.id : result.id) ?? 'Ok'
}

/** General functions for the user's documents. */
export const AgentTools = {
  guid,
  /** Removes the password from a URL. */
  safeUrl: (url: string): string => url.replace(/:[^:@]*@/, '@'),
  pouch: { extractDocs, default: createNotFoundHandler, error: createFailure, notFound },
  diff: { ...documentDiff, _getDocs: getDocs },

  // The application does not use the following properties at present.

  getValue,
  setValue,
  filterData,
  now: (): number => Date.now(),
  toUCFirst: (text?: string): string | undefined => text && text.charAt(0).toUpperCase() + text.slice(1),
  slice:
    (count?: number) =>
    <T>(list: readonly T[]): T[] =>
      list.slice(0, count || undefined),
  Promise,
  generateDeferredPromise: PromiseUtils.createDeferred,
  MySet,
  crc32,
  clone: <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value))),
  events: agentEvents,
  onSuccess,
}
