import type { Change, Outcome } from './makeChange'
import type { EntryValues } from './soakKinds'

interface LoggedChange {
  /** Undefined if the change removed the entry. */
  value?: string
  previousValue?: string
  /** Whether a response has confirmed the change. Otherwise, it may or may not have been stored. */
  isConfirmed: boolean
}

interface LoggedEntry {
  kind: string
  entry: string
  changes: LoggedChange[]
}

/** Describes what is wrong with the final value of an entry. Returns undefined if its changes explain the value. */
function describeLoss({ kind, entry, changes }: LoggedEntry, finalValues?: EntryValues): string | undefined {
  // The values of some kinds can't be compared, because their documents don't contain every entry.
  if (!finalValues) return undefined
  const finalValue = finalValues[entry]
  if (finalValue !== undefined && !changes.some(({ value }) => value === finalValue)) {
    return `${kind} ${entry} contains a value that was never written: ${finalValue}`
  }
  // After a removal, every earlier value is possible: a device that has not received the removal yet can save the entry
  // again.
  if (changes.some(({ value }) => value === undefined)) return undefined
  const confirmed = changes.filter(({ isConfirmed }) => isConfirmed)
  if (!confirmed.length) return undefined
  const isReplaced = ({ value }: LoggedChange): boolean =>
    confirmed.some((change) => change.previousValue === value && change.value !== value)
  const possibleChanges = [
    ...confirmed.filter((change) => !isReplaced(change)),
    ...changes.filter(({ isConfirmed }) => !isConfirmed),
  ]
  if (possibleChanges.some(({ value }) => value === finalValue)) return undefined
  return `${kind} ${entry}: ${finalValue} instead of ${possibleChanges.map(({ value }) => value)}`
}

/** Records the changes of both devices. At the end of the test, it finds those that are missing in the documents. */
export class ChangeLog {
  private readonly entries = new Map<string, LoggedEntry>()
  private overwrittenLists = 0

  /** Adds a change. `outcome` is undefined if no response has confirmed it. */
  add({ kind, entry, value }: Change, outcome?: Outcome): void {
    const key = `${kind} ${entry}`
    const logged = this.entries.get(key) ?? { kind, entry, changes: [] }
    logged.changes.push({ value, isConfirmed: outcome !== undefined, previousValue: outcome?.previousValue })
    this.entries.set(key, logged)
    if (outcome?.isOverwritten) this.handleOverwrittenList(kind)
  }

  /**
   * Some lists are always saved as a whole, which can overwrite changes from another device. So all earlier changes of
   * this kind may be missing from now on.
   */
  private handleOverwrittenList(kind: string): void {
    this.overwrittenLists += 1
    for (const entry of this.entries.values()) {
      if (entry.kind === kind) entry.changes.forEach((change) => (change.isConfirmed = false))
    }
  }

  describe(): string {
    const changes = [...this.entries.values()].flatMap((entry) => entry.changes)
    const confirmed = changes.filter(({ isConfirmed }) => isConfirmed).length
    return `${changes.length} changes, ${confirmed} of them confirmed, ${this.overwrittenLists} lists overwritten`
  }

  /** Lists the confirmed changes that are missing although no later change has replaced them. */
  findLostChanges(finalValues: Record<string, EntryValues>): string[] {
    return [...this.entries.values()].flatMap((entry) => describeLoss(entry, finalValues[entry.kind]) ?? [])
  }
}
