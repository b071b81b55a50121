import { isEqual } from 'es-toolkit'

type Key = string | number

export interface EntryRule<T> {
  /** When the entry was last changed; entries without a time follow their document. */
  time?: (entry: T) => number | undefined
  /** For entries of which both sides hold a part; without it one side's entry stands. */
  join?: (mine: T, other: T) => T
}

/** Whether entries of the other document stand where times cannot tell; nothing when neither is later. */
export type IsOtherLater = boolean | undefined

function joinEntry<T>(rule: EntryRule<T>, mine: T, other: T, isOtherLater: IsOtherLater): T {
  const [time = 0, otherTime = 0] = [rule.time?.(mine), rule.time?.(other)]
  if (!rule.join && time !== otherTime) return otherTime > time ? other : mine
  if (isEqual(mine, other)) return mine
  if (rule.join) return rule.join(mine, other)
  // Both devices have to choose the same one, whichever of the two they call their own.
  return (isOtherLater ?? JSON.stringify(other) > JSON.stringify(mine)) ? other : mine
}

/** The first list's order, with what only the other one has behind the entry that it followed there. */
export function joinKeys<K extends Key>(keys: readonly K[], otherKeys: readonly K[]): K[] {
  const known = new Set(keys)
  const first: K[] = []
  const followers = new Map<K, K[]>()
  let behind = first
  for (const key of otherKeys) {
    if (known.has(key)) followers.set(key, (behind = []))
    else behind.push(key)
  }
  return [...first, ...keys.flatMap((key) => [key, ...(followers.get(key) ?? [])])]
}

export function joinMaps<T>(
  rule: EntryRule<T>,
  mine: Record<string, T>,
  other: Record<string, T>,
  isOtherLater: IsOtherLater,
): Record<string, T> {
  const joined = { ...mine }
  for (const [key, entry] of Object.entries(other)) {
    const own = mine[key]
    joined[key] = own === undefined ? entry : joinEntry(rule, own, entry, isOtherLater)
  }
  return joined
}

export function joinLists<T>(
  rule: EntryRule<T> & { key: (entry: T) => Key },
  mine: readonly T[],
  other: readonly T[],
  isOtherLater: IsOtherLater,
): T[] {
  const entries = new Map(mine.map((entry) => [rule.key(entry), entry]))
  const otherKeys = other.map((entry) => {
    const key = rule.key(entry)
    const own = entries.get(key)
    entries.set(key, own === undefined ? entry : joinEntry(rule, own, entry, isOtherLater))
    return key
  })
  return joinKeys([...new Set(mine.map(rule.key))], [...new Set(otherKeys)]).flatMap(
    (key) => entries.get(key) ?? [],
  )
}
