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

/** Stops at the first step that gives nothing, and answers what it gave. */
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

const filterData =
  (filter: Fields) =>
  <T>(list: readonly T[] = []): T[] =>
    list.filter((element) =>
      Object.entries(filter).every(([path, value]) => !value || getValue(element, path) === value),
    )

const extractDocs = <T>({ rows = [] }: { rows?: readonly { doc?: T | null }[] }): T[] =>
  rows.flatMap(({ doc }) => (doc ? [doc] : []))

/** Takes the place of a missing document; a function is asked once. */
function defaultFor<T>(fallback: T | (() => T)): (error: unknown) => T
function defaultFor(): (error: unknown) => null
function defaultFor(fallback: unknown = null): (error: unknown) => unknown {
  let made = typeof fallback !== 'function'
  let value = fallback
  return (error) => {
    if (!isNotFound(error)) throw error
    if (!made) value = (fallback as () => unknown)()
    made = true
    return value
  }
}

async function getDocs(id: string, databases: readonly ReadableDatabase[]): Promise<(object | null)[]> {
  const documents = await Promise.all(databases.map((database) => database.get(id).catch(() => null)))
  if (documents.some((document) => document)) return documents
  throw notFound(id)
}

function onSuccess(result: { id?: string } | { id?: string }[]): string {
  return (Array.isArray(result) ? result[0]?.id : result.id) ?? 'Ok'
}

export const AgentTools = {
  guid,
  getValue,
  setValue,
  filterData,
  now: (): number => Date.now(),
  pouch: { extractDocs, default: defaultFor, error: createFailure, notFound },
  toUCFirst: (text?: string): string | undefined => text && text.charAt(0).toUpperCase() + text.slice(1),
  slice:
    (count?: number) =>
    <T>(list: readonly T[]): T[] =>
      list.slice(0, count || undefined),
  /** The address without the password of its user. */
  safeUrl: (url: string): string => url.replace(/:[^:@]*@/, '@'),
  Promise,
  generateDeferredPromise: PromiseUtils.createDeferred,
  MySet,
  crc32,
  clone: <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value))),
  events: agentEvents,
  diff: { ...documentDiff, _getDocs: getDocs },
  onSuccess,
}
