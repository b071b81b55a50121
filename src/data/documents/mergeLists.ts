import { isEqual } from 'es-toolkit'

type Key = string | number

export interface MergeRule<T> {
  /** When the entry was last changed; entries without a time follow their document. */
  time?: (entry: T) => number | undefined
  /** For entries of which both sides hold a part; without it one side's entry stands. */
  join?: (mine: T, other: T) => T
  /** What the entry that stands takes over from the other one. */
  take?: (standing: T, other: T) => T
}

/** Whether entries of the other document stand where times cannot tell; nothing when neither is later. */
export type IsOtherLater = boolean | undefined

function joinEntry<T>(rule: MergeRule<T>, mine: T, other: T, isOtherLater: IsOtherLater): T {
  if (rule.join) return isEqual(mine, other) ? mine : rule.join(mine, other)
  const [time = 0, otherTime = 0] = [rule.time?.(mine), rule.time?.(other)]
  const isOtherStanding =
    time === otherTime
      ? // Both devices have to choose the same one, whichever of the two they call their own.
        (isOtherLater ?? JSON.stringify(other) > JSON.stringify(mine))
      : otherTime > time
  const [standing, left] = isOtherStanding ? [other, mine] : [mine, other]
  return rule.take ? rule.take(standing, left) : standing
}

/** The first list's order, with what only the other one has behind the entry that it followed there. */
export function mergeKeys<K extends Key>(keys: readonly K[], otherKeys: readonly K[]): K[] {
  const known = new Set(keys)
  const followers = new Map<K | undefined, K[]>()
  let previous: K | undefined
  for (const key of otherKeys) {
    const behind = followers.get(previous)
    if (known.has(key)) previous = key
    else if (behind) behind.push(key)
    else followers.set(previous, [key])
  }
  const joined = followers.get(undefined) ?? []
  for (const key of keys) {
    joined.push(key)
    const behind = followers.get(key)
    if (behind) joined.push(...behind)
  }
  return joined
}

export function mergeMaps<T>(
  rule: MergeRule<T>,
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

export function mergeLists<T>(
  rule: MergeRule<T> & { key: (entry: T) => Key },
  mine: readonly T[],
  other: readonly T[],
  isOtherLater: IsOtherLater,
): T[] {
  const entries = new Map(mine.map((entry) => [rule.key(entry), entry]))
  const keys = [...entries.keys()]
  const otherKeys = other.map((entry) => {
    const key = rule.key(entry)
    const own = entries.get(key)
    entries.set(key, own === undefined ? entry : joinEntry(rule, own, entry, isOtherLater))
    return key
  })
  return mergeKeys(keys, [...new Set(otherKeys)]).map((key) => entries.get(key) as T)
}
