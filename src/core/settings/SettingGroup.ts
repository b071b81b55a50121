import { isPlainObject } from 'es-toolkit'
import {
  getSettingAttributes,
  isSynced,
  listSettingKeys,
  type GroupDefinition,
} from '@/core/settings/GroupDefinition'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'

type Values = Record<string, unknown>

export type SettingTimes = Record<string, number>

/** Sends the synced values of a group, and when they were chosen, to the user's settings on the server. */
export type SyncSettings = (groupName: string, values: Values, times: SettingTimes) => Promise<void>

/** One named group of settings: a record in memory, and the same record in local storage. */
export class SettingGroup {
  private readonly values = new Map<string, unknown>()
  /** When each synced value was chosen, here or on another device; a default was never. */
  private times: SettingTimes = {}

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
    const keys = new Set([...listSettingKeys(this.definition), ...Object.keys(storedValues)])
    for (const key of keys) if (!key.startsWith('$')) this.fill(key, storedValues[key])
    this.times = isPlainObject(storedValues.$times) ? { ...(storedValues.$times as SettingTimes) } : {}
  }

  /** For a group that was used before the definitions were there. */
  setDefinition(definition: GroupDefinition): void {
    this.definition = definition
    for (const key of listSettingKeys(definition)) this.fill(key, this.get(key))
  }

  get(key: string): unknown {
    return this.values.get(key)
  }

  /** Done when the attempt to sync has ended; fails only when the value could not be stored. */
  async set(key: string, value: unknown, skipSync = false): Promise<void> {
    if (!getSettingAttributes(this.definition, key).$writable) {
      throw new Error(`${key} of ${this.$groupName} can't be changed`)
    }
    this.values.set(key, value)
    if (!skipSync && isSynced(this.definition, key)) {
      // Later than the choice that it replaces, also where this device's clock is behind.
      this.times[key] = Math.max(Date.now(), (this.times[key] ?? 0) + 1)
    }
    this.save()
    if (!skipSync) await this.send()
  }

  /** For a choice that the page was closed on. */
  async resendValues(): Promise<void> {
    if (Object.keys(this.times).length) await this.send()
  }

  private async send(): Promise<void> {
    const synced = [...this.values].filter(([name, held]) => isSynced(this.definition, name) && held != null)
    if (synced.length > 0) await this.sync(this.$groupName, Object.fromEntries(synced), { ...this.times })
  }

  /** Takes the synced values as another device has sent them, unless something newer was chosen here. */
  applyRemoteValues(sent: Values, times: SettingTimes = {}): void {
    const isNews = (key: string): boolean => (times[key] ?? 0) >= (this.times[key] ?? 0)
    const news = Object.entries(sent).filter(([key]) => isSynced(this.definition, key) && isNews(key))
    if (!news.length) return
    for (const [key, value] of news) {
      this.fill(key, value)
      if (times[key]) this.times[key] = times[key]
    }
    this.save()
  }

  /** From now on whatever is sent counts as newer. */
  clearTimes(): void {
    if (!Object.keys(this.times).length) return
    this.times = {}
    this.save()
  }

  remove(key: string): void {
    this.values.delete(key)
  }

  save(): void {
    const { $groupName } = this
    const $times = Object.keys(this.times).length ? this.times : undefined
    LocalStorageJson.set(this.storageKey, { $groupName, $times, ...Object.fromEntries(this.values) })
  }

  /** In memory only; what is stored stays until the next write. */
  resetProperties(): void {
    for (const key of this.values.keys()) this.values.set(key, this.defaultOf(key))
    this.times = {}
  }

  get storageKey(): string {
    return `${getSettingAttributes(this.definition).$groupMapper(this.$groupName)}_${this.$groupName}`
  }

  private defaultOf(key: string): unknown {
    return structuredClone(getSettingAttributes(this.definition, key).$defaultValue)
  }

  private fill(key: string, value: unknown): void {
    const process = getSettingAttributes(this.definition, key).$customProcessor
    this.values.set(key, process(value ?? this.defaultOf(key)))
  }
}
