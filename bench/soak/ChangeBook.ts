import type { Change, Outcome } from './makeChange'
import type { Entries } from './soakKinds'

interface Write extends Partial<Outcome> {
  value?: string
  /** The answer said that it is stored; else it may be there or not. */
  isStored: boolean
}

interface Entry {
  kind: string
  entry: string
  writes: Write[]
}

/** What both devices did, apart from what the documents say. */
export class ChangeBook {
  private readonly entries = new Map<string, Entry>()
  private overtakings = 0

  add({ kind, entry, value }: Change, outcome?: Outcome): void {
    const key = `${kind} ${entry}`
    const known = this.entries.get(key) ?? { kind, entry, writes: [] }
    known.writes.push({ value, isStored: outcome !== undefined, seen: outcome?.seen })
    this.entries.set(key, known)
    if (outcome?.isOvertaken) this.forgive(kind)
  }

  /** A list that was replaced as it was written: the unseen changes in it are no longer expected. */
  private forgive(kind: string): void {
    this.overtakings += 1
    for (const entry of this.entries.values())
      if (entry.kind === kind) entry.writes.forEach((write) => (write.isStored = false))
  }

  describe(): string {
    const writes = [...this.entries.values()].flatMap((entry) => entry.writes)
    const stored = writes.filter(({ isStored }) => isStored).length
    return `${writes.length} changes, ${stored} of them stored for certain, ${this.overtakings} lists overtaken`
  }

  /** Stored changes that nobody replaced knowingly, and that are gone all the same. */
  findLost(found: Record<string, Entries>): string[] {
    return [...this.entries.values()].flatMap(({ kind, entry, writes }) => {
      const entries = found[kind]
      if (!entries) return []
      const value = entries[entry]
      const isPart = value !== undefined && !writes.some((write) => write.value === value)
      if (isPart) return [`${kind} ${entry} holds what nobody wrote: ${value}`]
      // Whoever changed the document before he heard of a removal brings the entry back, as he knew it.
      if (writes.some((write) => write.value === undefined)) return []
      const stored = writes.filter(({ isStored }) => isStored)
      const standing = stored.filter(
        (write) => !stored.some(({ seen, value: next }) => seen === write.value && next !== write.value),
      )
      const allowed = [...standing, ...writes.filter(({ isStored }) => !isStored)]
      const isExpected = !stored.length || allowed.some((write) => write.value === value)
      return isExpected
        ? []
        : [`${kind} ${entry}: ${value} instead of ${allowed.map((write) => write.value)}`]
    })
  }
}
