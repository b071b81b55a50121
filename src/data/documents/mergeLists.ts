import { isEqual } from 'es-toolkit'

type Key = string | number

/**
 * Says how two versions of the same entry are merged. If it is empty, the version of the newer document is chosen.
 */
export interface MergeRule<T> {
  /** Returns when an entry was last changed. The newer version is chosen. */
  getTime?: (entry: T) => number | undefined
  /** Combines two versions, where each can contain a part of the data. */
  merge?: (mine: T, other: T) => T
  /** Adds changes of the other version to the chosen one. */
  addChanges?: (chosen: T, other: T) => T
}

/** Whether the other document was changed later than mine. Undefined if both have the same time. */
export type IsOtherLater = boolean | undefined

function mergeEntry<T>(rule: MergeRule<T>, mine: T, other: T, isOtherLater: IsOtherLater): T {
  if (rule.merge) return isEqual(mine, other) ? mine : rule.merge(mine, other)
  const [time = 0, otherTime = 0] = [rule.getTime?.(mine), rule.getTime?.(other)]
  const isOtherChosen =
    time === otherTime
      ? // Both devices must choose the same version, and on the other device, `mine` and `other` are swapped.
        (isOtherLater ?? JSON.stringify(other) > JSON.stringify(mine))
      : otherTime > time
  const [chosen, rejected] = isOtherChosen ? [other, mine] : [mine, other]
  return rule.addChanges ? rule.addChanges(chosen, rejected) : chosen
}

/**
 * Merges two ordered lists of keys. The order is that of the first list. Each key that only the second list contains
 * is inserted after the key that it follows there. For example, [a, b] and [x, b, y, a] become [x, a, b, y].
 */
export function mergeKeys<K extends Key>(keys: readonly K[], otherKeys: readonly K[]): K[] {
  const firstKeys = new Set(keys)
  /** The keys to insert, by the key that they follow. Those for the start of the list are under `undefined`. */
  const insertions = new Map<K | undefined, K[]>()
  let previous: K | undefined
  for (const key of otherKeys) {
    const insertion = insertions.get(previous)
    if (firstKeys.has(key)) previous = key
    else if (insertion) insertion.push(key)
    else insertions.set(previous, [key])
  }
  const merged = insertions.get(undefined) ?? []
  for (const key of keys) {
    merged.push(key)
    const insertion = insertions.get(key)
    if (insertion) merged.push(...insertion)
  }
  return merged
}

export function mergeMaps<T>(
  rule: MergeRule<T>,
  mine: Record<string, T>,
  other: Record<string, T>,
  isOtherLater: IsOtherLater,
): Record<string, T> {
  const merged = { ...mine }
  for (const [key, otherEntry] of Object.entries(other)) {
    const entry = mine[key]
    merged[key] = entry === undefined ? otherEntry : mergeEntry(rule, entry, otherEntry, isOtherLater)
  }
  return merged
}

export function mergeLists<T>(
  rule: MergeRule<T> & { getKey: (entry: T) => Key },
  mine: readonly T[],
  other: readonly T[],
  isOtherLater: IsOtherLater,
): T[] {
  const entries = new Map(mine.map((entry) => [rule.getKey(entry), entry]))
  const keys = [...entries.keys()]
  const otherKeys = other.map((otherEntry) => {
    const key = rule.getKey(otherEntry)
    const entry = entries.get(key)
    entries.set(key, entry === undefined ? otherEntry : mergeEntry(rule, entry, otherEntry, isOtherLater))
    return key
  })
  return mergeKeys(keys, [...new Set(otherKeys)]).map((key) => entries.get(key) as T)
}
