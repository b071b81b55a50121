import { mapValues } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { GroupDefinition } from '@/core/settings/GroupDefinition'
import { SettingGroup, type SettingTimes, type SyncSettings } from '@/core/settings/SettingGroup'

type Request = (method: string, controller: string, action: string, data: object) => Promise<unknown>

type SettingValues = Record<string, Record<string, unknown>>

/** The settings that are synced between the user's devices, by group name and key. */
export interface SyncedSettings {
  userSettings: SettingValues
  /** When each setting was last changed. */
  settingTimes?: Record<string, SettingTimes>
}

const logger = getLogger('UnifiedSettingService')
const groups = new Map<string, SettingGroup>()
const definitions = new Map<string, GroupDefinition>()
let request: Request | undefined

/** Returns undefined if the request fails. */
async function requestSettings(method: string, action: string, data: object): Promise<unknown> {
  try {
    const response = await request?.(method, 'UserSettingsController', action, data)
    return (response as { data?: unknown } | undefined)?.data
  } catch (error) {
    logger.error(`Error while sync settings. Error: ${error}`)
    return undefined
  }
}

const syncSettings: SyncSettings = async (groupName, userSettings, settingTimes) => {
  await requestSettings('post', 'set', { userSettings, groupName, settingTimes })
}

function getGroup(groupName: string): SettingGroup {
  const existing = groups.get(groupName)
  if (existing) return existing
  const group = new SettingGroup(groupName, syncSettings, definitions.get(groupName))
  groups.set(groupName, group)
  return group
}

/**
 * Takes over what another tab has changed. Each change stores the whole group, so the next one in this tab would
 * otherwise undo the changes of the other tab, or restore the settings of a user who has signed out there.
 */
function applyChangeOfOtherTab({ key, newValue }: StorageEvent): void {
  for (const group of groups.values()) {
    if (group.storageKey !== key) continue
    if (newValue) group.load()
    else group.resetProperties()
  }
}

/** The settings of the user and other small state, in setting groups. */
export const UnifiedSettingService = {
  init(context: { parameters: { SettingsDefinition: Record<string, GroupDefinition> } }): void {
    window.addEventListener('storage', applyChangeOfOtherTab)
    try {
      for (const [groupName, definition] of Object.entries(context.parameters.SettingsDefinition)) {
        definitions.set(groupName, definition)
        groups.get(groupName)?.setDefinition(definition)
      }
    } catch (error) {
      logger.error(`Error while configuring Unified Settings Service. Error: ${error}`)
    }
  },

  /**
   * Sets the function that sends requests, because this layer cannot import it. Without it, settings are not synced.
   */
  setRequest(send: Request): void {
    request = send
  },

  getGroup,
  getSetting: (groupName: string, key: string): unknown => getGroup(groupName).get(key),
  setSetting: (groupName: string, key: string, value: unknown, skipSync = false): Promise<void> =>
    getGroup(groupName).set(key, value, skipSync),
  /**
   * Applies settings from another device, also to groups that are not in use yet. Otherwise, these would keep their old
   * values and send them with the next change, because each change sends the whole group.
   */
  applyRemoteSettings({ userSettings, settingTimes }: SyncedSettings): void {
    for (const [groupName, values] of Object.entries(userSettings)) {
      getGroup(groupName).applyRemoteValues(values, settingTimes?.[groupName])
    }
  },
  /** Returns the same settings, but with their current values on this device, which can be newer. */
  getCurrentValues: (userSettings: SettingValues): SettingValues =>
    mapValues(userSettings, (values, groupName) =>
      mapValues(values, (_value, key) => getGroup(groupName).get(key)),
    ),
  /**
   * Loads the settings from the server and applies them. Then sends this device's changes again, because the page may
   * have been closed before they were sent. Returns undefined if there are no settings or the request fails.
   */
  async syncWithServer<T extends SyncedSettings>(): Promise<T | undefined> {
    const stored = (await requestSettings('get', 'get', {})) as T | null | undefined
    if (stored?.userSettings) UnifiedSettingService.applyRemoteSettings(stored)
    await Promise.all([...definitions.keys()].map((groupName) => getGroup(groupName).resendValues()))
    return stored ?? undefined
  },
  /**
   * Makes the next remote settings replace those of this device. Called at a sign-in, for the settings of the account.
   */
  preferRemoteSettings(): void {
    for (const groupName of definitions.keys()) getGroup(groupName).clearChangeTimes()
  },
  clearGroup: (groupName: string): void => getGroup(groupName).resetProperties(),
  clearGroupsExcept(storageKeys: string[]): void {
    for (const group of groups.values()) {
      if (!storageKeys.includes(group.storageKey)) group.resetProperties()
    }
  },
}
