import type { Change, Outcome } from './makeChange'
import type { EntryValues } from './soakKinds'

interface Write extends Partial<Outcome> {
  value?: string
  /** Whether the response has confirmed the change. Otherwise, it may be stored or not. */
  isStored: boolean
}

interface Entry {
  kind: string
  entry: string
  writes: Write[]
}

/** Records what both devices have changed, to compare it with the documents in the end. */
export class ChangeLog {
  private readonly entries = new Map<string, Entry>()
  private overwrittenLists = 0

  add({ kind, entry, value }: Change, outcome?: Outcome): void {
    const key = `${kind} ${entry}`
    const known = this.entries.get(key) ?? { kind, entry, writes: [] }
    known.writes.push({ value, isStored: outcome !== undefined, previousValue: outcome?.previousValue })
    this.entries.set(key, known)
    if (outcome?.isOverwritten) this.ignoreLosses(kind)
  }

  /**
   * Some lists are always saved as a whole, so a change that arrives at the same time can be overwritten. That is expected,
   * so the earlier changes of this kind may be missing.
   */
  private ignoreLosses(kind: string): void {
    this.overwrittenLists += 1
    for (const entry of this.entries.values())
      if (entry.kind === kind) entry.writes.forEach((write) => (write.isStored = false))
  }

  describe(): string {
    const writes = [...this.entries.values()].flatMap((entry) => entry.writes)
    const stored = writes.filter(({ isStored }) => isStored).length
    return `${writes.length} changes, ${stored} of them confirmed, ${this.overwrittenLists} lists overwritten`
  }

  /** Lists the confirmed changes that are missing although no later change has replaced them. */
  findLost(found: Record<string, EntryValues>): string[] {
    return [...this.entries.values()].flatMap(({ kind, entry, writes }) => {
      const entries = found[kind]
      if (!entries) return []
      const value = entries[entry]
      const isUnknownValue = value !== undefined && !writes.some((write) => write.value === value)
      if (isUnknownValue) return [`${kind} ${entry} contains a value that was never written: ${value}`]
      // A device that changes the document before it receives a removal restores the entry with its old value.
      if (writes.some((write) => write.value === undefined)) return []
      const stored = writes.filter(({ isStored }) => isStored)
      const current = stored.filter(
        (write) =>
          !stored.some(
            ({ previousValue, value: nextValue }) =>
              previousValue === write.value && nextValue !== write.value,
          ),
      )
      const allowed = [...current, ...writes.filter(({ isStored }) => !isStored)]
      const isExpected = !stored.length || allowed.some((write) => write.value === value)
      return isExpected
        ? []
        : [`${kind} ${entry}: ${value} instead of ${allowed.map((write) => write.value)}`]
    })
  }
}
