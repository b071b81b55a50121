import { mapValues } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { GroupDefinition } from '@/core/settings/GroupDefinition'
import { SettingGroup, type SettingTimes, type SyncSettings } from '@/core/settings/SettingGroup'

type Request = (method: string, controller: string, action: string, data: object) => Promise<unknown>

type SettingValues = Record<string, Record<string, unknown>>

/** The settings that follow the user to his other devices, and when each was chosen. */
export interface SyncedSettings {
  userSettings: SettingValues
  settingTimes?: Record<string, SettingTimes>
}

const logger = getLogger('UnifiedSettingService')
const groups = new Map<string, SettingGroup>()
const definitions = new Map<string, GroupDefinition>()
let request: Request | undefined

async function askForSettings(method: string, action: string, data: object): Promise<unknown> {
  try {
    const answer = await request?.(method, 'UserSettingsController', action, data)
    return (answer as { data?: unknown } | undefined)?.data
  } catch (error) {
    logger.error(`Error while sync settings. Error: ${error}`)
    return undefined
  }
}

const syncSettings: SyncSettings = async (groupName, userSettings, settingTimes) => {
  await askForSettings('post', 'set', { userSettings, groupName, settingTimes })
}

function getGroup(groupName: string): SettingGroup {
  const existing = groups.get(groupName)
  if (existing) return existing
  const group = new SettingGroup(groupName, syncSettings, definitions.get(groupName))
  groups.set(groupName, group)
  return group
}

/**
 * A write stores the whole group: what another tab has chosen meanwhile must not be lost by it, and what it has
 * removed, with the user to whom it belonged, must not come back.
 */
function followOtherTabs({ key, newValue }: StorageEvent): void {
  for (const group of groups.values()) {
    if (group.storageKey !== key) continue
    if (newValue) group.read()
    else group.resetProperties()
  }
}

/** The user's choices and other small state, in named groups; one object per group, shared by everybody. */
export const UnifiedSettingService = {
  init(context: { parameters: { SettingsDefinition: Record<string, GroupDefinition> } }): void {
    window.addEventListener('storage', followOtherTabs)
    try {
      for (const [groupName, definition] of Object.entries(context.parameters.SettingsDefinition)) {
        definitions.set(groupName, definition)
        groups.get(groupName)?.setDefinition(definition)
      }
    } catch (error) {
      logger.error(`Error while configuring Unified Settings Service. Error: ${error}`)
    }
  },

  /** Requests come from a higher room; without them settings stay on the device. */
  setRequest(send: Request): void {
    request = send
  },

  getGroup,
  getSetting: (groupName: string, key: string): unknown => getGroup(groupName).get(key),
  setSetting: (groupName: string, key: string, value: unknown, skipSync = false): Promise<void> =>
    getGroup(groupName).set(key, value, skipSync),
  /** The next change of a group sends all of it: what another device has chosen must not be lost by that. */
  applyRemoteSettings({ userSettings, settingTimes }: SyncedSettings): void {
    for (const [groupName, sent] of Object.entries(userSettings)) {
      getGroup(groupName).applyRemoteValues(sent, settingTimes?.[groupName])
    }
  },
  /** The same settings as they stand here: since they were sent, others may have been chosen. */
  getCurrentValues: (userSettings: SettingValues): SettingValues =>
    mapValues(userSettings, (sent, groupName) =>
      mapValues(sent, (_value, key) => getGroup(groupName).get(key)),
    ),
  /** For what was chosen, or has arrived, just before the page was closed. */
  async syncWithServer<T extends SyncedSettings>(): Promise<T | undefined> {
    const stored = (await askForSettings('get', 'get', {})) as T | null | undefined
    if (stored?.userSettings) UnifiedSettingService.applyRemoteSettings(stored)
    await Promise.all([...definitions.keys()].map((groupName) => getGroup(groupName).resendValues()))
    return stored ?? undefined
  },
  /** What an account has chosen goes before what was chosen here until its user came. */
  preferRemoteSettings(): void {
    for (const groupName of definitions.keys()) getGroup(groupName).clearTimes()
  },
  clearGroup: (groupName: string): void => getGroup(groupName).resetProperties(),
  clearGroupsExcept(storageKeys: string[]): void {
    for (const group of groups.values()) {
      if (!storageKeys.includes(group.storageKey)) group.resetProperties()
    }
  },
}
