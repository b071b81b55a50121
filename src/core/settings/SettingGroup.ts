import { isPlainObject } from 'es-toolkit'
import {
  getSettingAttributes,
  isSynced,
  listSettingKeys,
  type GroupDefinition,
} from '@/core/settings/GroupDefinition'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'

type Values = Record<string, unknown>

/** By setting key: when its value was last changed, in ms since 1970. */
export type SettingTimes = Record<string, number>

/** Sends the synced values of a group to the server, with the times of their last changes. */
export type SyncSettings = (groupName: string, values: Values, times: SettingTimes) => Promise<void>

/** A setting group: settings that are in memory and are stored together in local storage. */
export class SettingGroup {
  private readonly values = new Map<string, unknown>()
  /** The change times of the synced values, from this or another device. Default values have none. */
  private changeTimes: SettingTimes = {}

  constructor(
    readonly $groupName: string,
    private readonly sync: SyncSettings,
    private definition: GroupDefinition = {},
  ) {
    this.load()
  }

  /** Reads the values from local storage. */
  load(): void {
    const stored = LocalStorageJson.get<unknown>(this.storageKey)
    const storedValues: Values = isPlainObject(stored) ? stored : {}
    const keys = new Set([...listSettingKeys(this.definition), ...Object.keys(storedValues)])
    // Names that begin with "$" are not settings, but describe the group, for example `$times`.
    for (const key of keys) if (!key.startsWith('$')) this.setOrUseDefault(key, storedValues[key])
    this.changeTimes = isPlainObject(storedValues.$times) ? { ...(storedValues.$times as SettingTimes) } : {}
  }

  /** Adds the definition to a group that was used before the configuration was loaded. */
  setDefinition(definition: GroupDefinition): void {
    this.definition = definition
    for (const key of listSettingKeys(definition)) this.setOrUseDefault(key, this.get(key))
  }

  get(key: string): unknown {
    return this.values.get(key)
  }

  /**
   * Resolves when the value is stored and the attempt to sync has ended. Rejects only if it could not be stored. With
   * `skipSync`, the value is only stored, for example because it comes from another device.
   */
  async set(key: string, value: unknown, skipSync = false): Promise<void> {
    if (!getSettingAttributes(this.definition, key).$writable) {
      throw new Error(`${key} of ${this.$groupName} can't be changed`)
    }
    this.values.set(key, value)
    if (!skipSync && isSynced(this.definition, key)) {
      // The new time must be later than the previous one, even if that is from a device whose clock is ahead.
      this.changeTimes[key] = Math.max(Date.now(), (this.changeTimes[key] ?? 0) + 1)
    }
    this.save()
    if (!skipSync) await this.sendValues()
  }

  /** Sends changed values again, because the page could have been closed before they were sent. */
  async resendValues(): Promise<void> {
    if (Object.keys(this.changeTimes).length) await this.sendValues()
  }

  private async sendValues(): Promise<void> {
    const synced = [...this.values].filter(([key, value]) => isSynced(this.definition, key) && value != null)
    if (synced.length > 0)
      await this.sync(this.$groupName, Object.fromEntries(synced), { ...this.changeTimes })
  }

  /** Applies the synced values from another device, except for those that were changed later on this one. */
  applyRemoteValues(remoteValues: Values, remoteTimes: SettingTimes = {}): void {
    const isUpToDate = (key: string): boolean => (remoteTimes[key] ?? 0) >= (this.changeTimes[key] ?? 0)
    const changes = Object.entries(remoteValues).filter(
      ([key]) => isSynced(this.definition, key) && isUpToDate(key),
    )
    if (!changes.length) return
    for (const [key, value] of changes) {
      this.setOrUseDefault(key, value)
      if (remoteTimes[key]) this.changeTimes[key] = remoteTimes[key]
    }
    this.save()
  }

  /** Forgets the change times, so that the next remote values replace all synced values. */
  clearChangeTimes(): void {
    if (!Object.keys(this.changeTimes).length) return
    this.changeTimes = {}
    this.save()
  }

  /** Removes a key, but only in memory, like `resetProperties`. */
  remove(key: string): void {
    this.values.delete(key)
  }

  save(): void {
    const { $groupName } = this
    const $times = Object.keys(this.changeTimes).length ? this.changeTimes : undefined
    LocalStorageJson.set(this.storageKey, { $groupName, $times, ...Object.fromEntries(this.values) })
  }

  /**
   * Resets all values to their defaults, but only in memory. Local storage keeps the old ones until the next `save`. At
   * a sign-out, `clearSettingsAndStorage` deletes them there, too.
   */
  resetProperties(): void {
    for (const key of this.values.keys()) this.values.set(key, this.getDefault(key))
    this.changeTimes = {}
  }

  /** Usually contains the name twice, for example "AppSettings_AppSettings". */
  get storageKey(): string {
    return `${getSettingAttributes(this.definition).$groupMapper(this.$groupName)}_${this.$groupName}`
  }

  private getDefault(key: string): unknown {
    return structuredClone(getSettingAttributes(this.definition, key).$defaultValue)
  }

  private setOrUseDefault(key: string, value: unknown): void {
    const convert = getSettingAttributes(this.definition, key).$customProcessor
    this.values.set(key, convert(value ?? this.getDefault(key)))
  }
}
