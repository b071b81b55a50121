import { isPlainObject } from 'es-toolkit'
import { getAttributes, isSynced, listKeys, type GroupDefinition } from '@/core/settings/GroupDefinition'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'

type Values = Record<string, unknown>

/** Sends the synced values of a group to the user's settings on the server. */
export type SyncSettings = (groupName: string, values: Values) => Promise<void>

/** One named group of settings: a record in memory, and the same record in local storage. */
export class SettingGroup {
  private readonly values = new Map<string, unknown>()

  constructor(
    readonly $groupName: string,
    private readonly sync: SyncSettings,
    private definition: GroupDefinition = {},
  ) {
    this.read()
  }

  /** Takes the values as they are stored now. */
  read(): void {
    const stored = LocalStorageJson.get<unknown>(this.storageKey)
    const storedValues: Values = isPlainObject(stored) ? stored : {}
    const keys = new Set([...listKeys(this.definition), ...Object.keys(storedValues)])
    for (const key of keys) if (!key.startsWith('$')) this.fill(key, storedValues[key])
  }

  /** For a group that was used before the definitions were there. */
  define(definition: GroupDefinition): void {
    this.definition = definition
    for (const key of listKeys(definition)) this.fill(key, this.get(key))
  }

  get(key: string): unknown {
    return this.values.get(key)
  }

  /** Done when the attempt to sync has ended; fails only when the value could not be stored. */
  async set(key: string, value: unknown, skipSync = false): Promise<void> {
    if (!getAttributes(this.definition, key).$writable) {
      throw new Error(`${key} of ${this.$groupName} can't be changed`)
    }
    this.values.set(key, value)
    this.save()
    const synced = [...this.values].filter(([name, held]) => isSynced(this.definition, name) && held != null)
    if (!skipSync && synced.length > 0) await this.sync(this.$groupName, Object.fromEntries(synced))
  }

  /** Takes the synced values as another device has sent them. */
  take(sent: Values): void {
    const synced = Object.entries(sent).filter(([key]) => isSynced(this.definition, key))
    if (!synced.length) return
    for (const [key, value] of synced) this.fill(key, value)
    this.save()
  }

  remove(key: string): void {
    this.values.delete(key)
  }

  save(): void {
    LocalStorageJson.set(this.storageKey, { $groupName: this.$groupName, ...Object.fromEntries(this.values) })
  }

  /** In memory only; what is stored stays until the next write. */
  resetProperties(): void {
    for (const key of this.values.keys()) this.values.set(key, this.defaultOf(key))
  }

  get storageKey(): string {
    return `${getAttributes(this.definition).$groupMapper(this.$groupName)}_${this.$groupName}`
  }

  private defaultOf(key: string): unknown {
    return structuredClone(getAttributes(this.definition, key).$defaultValue)
  }

  private fill(key: string, value: unknown): void {
    const process = getAttributes(this.definition, key).$customProcessor
    this.values.set(key, process(value ?? this.defaultOf(key)))
  }
}
