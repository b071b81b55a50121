import { isPlainObject } from 'es-toolkit'
import { createFailure } from '@/data/agent/agentFailures'
import { MySet } from '@/data/agent/MySet'

type Fields = Record<string, unknown>
type ListResolver = (base: unknown[], patch: unknown[], path: string) => unknown[]

const toFields = (value: unknown): Fields => Object(value ?? {}) as Fields

/** Returns whether both lists have the same elements in any order. Lists with repeated elements always differ. */
function isSameList(next: unknown = [], previous: unknown = []): boolean {
  if (!Array.isArray(next) || !Array.isArray(previous) || next.length !== previous.length) return false
  const elements = new Set(next)
  return [...new Set(previous)].filter((element) => elements.has(element)).length === previous.length
}

/**
 * Returns the patch that turns `previous` into `next`. It contains changed lists as a whole. It cannot remove fields
 * that are missing in `next`. For example, the patch from `{ a: 1, b: [2], c: 3 }` to `{ a: 1, b: [2, 4] }` is
 * `{ b: [2, 4] }`.
 */
function diff(next: unknown, previous: unknown): Fields {
  const patch: Fields = {}
  const previousFields = toFields(previous)
  for (const [key, value] of Object.entries(toFields(next))) {
    const oldValue = previousFields[key]
    // If both are undefined, the field becomes a part of the patch, but `apply` ignores it there.
    if (value === oldValue && oldValue !== undefined) continue
    if (Array.isArray(value) || Array.isArray(oldValue)) {
      if (!isSameList(value, oldValue)) patch[key] = value
    } else if (typeof value === 'object' || typeof oldValue === 'object') {
      const innerPatch = diff(value, oldValue)
      if (Object.keys(innerPatch).length) patch[key] = innerPatch
    } else {
      patch[key] = value
    }
  }
  return patch
}

/** The functions that `apply` can use to merge two lists. */
const resolve = {
  error: (_base: unknown[], _patch: unknown[], path: string): never => {
    throw createFailure(500, 'conflict', `Cannot resolve automatically: ${path}`)
  },
  concat: (base: unknown[] = [], patch: unknown[] = []): unknown[] => [...base, ...patch],
  unique: (base: unknown[] = [], patch: unknown[] = []): unknown[] =>
    new MySet([...base, ...patch]).toArray(),
  original: (base: unknown[]): unknown[] => base,
  patch: (_base: unknown[], patch: unknown[]): unknown[] => patch,
}

/** Returns a copy of `base` with the patch applied. Where both contain a list, `resolver` merges them. */
function apply(patch: unknown, base: unknown, resolver: ListResolver = resolve.patch, path = ''): Fields {
  const result = { ...toFields(base) }
  for (const [key, value] of Object.entries(toFields(patch))) {
    const baseValue = result[key]
    const keyPath = path ? `${path}.${key}` : key
    if (value === undefined) continue
    if (Array.isArray(value) && Array.isArray(baseValue)) result[key] = resolver(baseValue, value, keyPath)
    else if (isPlainObject(value)) result[key] = apply(value, baseValue || {}, resolver, keyPath)
    else result[key] = value
  }
  return result
}

/** `joinPatches` applies one patch to another, which needs the same steps as applying it to a document. */
export const documentDiff = { diff, apply, joinPatches: apply, resolve }
