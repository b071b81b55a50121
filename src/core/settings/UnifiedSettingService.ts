import { getLogger } from '@/core/logging/Logger'
import type { GroupDefinition } from '@/core/settings/GroupDefinition'
import { SettingGroup, type SyncSettings } from '@/core/settings/SettingGroup'

type Request = (method: string, controller: string, action: string, data: object) => Promise<unknown>

const logger = getLogger('UnifiedSettingService')
const groups = new Map<string, SettingGroup>()
const definitions = new Map<string, GroupDefinition>()
let request: Request | undefined

const syncSettings: SyncSettings = async (groupName, userSettings) => {
  try {
    await request?.('post', 'UserSettingsController', 'set', { userSettings, groupName })
  } catch (error) {
    logger.error(`Error while sync settings. Error: ${error}`)
  }
}

function getGroup(groupName: string): SettingGroup {
  const existing = groups.get(groupName)
  if (existing) return existing
  const group = new SettingGroup(groupName, syncSettings, definitions.get(groupName))
  groups.set(groupName, group)
  return group
}

/** A write stores the whole group: what another tab has chosen meanwhile must not be lost by it. */
function followOtherTabs({ key, newValue }: StorageEvent): void {
  for (const group of groups.values()) if (newValue && group.storageKey === key) group.read()
}

/** The user's choices and other small state, in named groups; one object per group, shared by everybody. */
export const UnifiedSettingService = {
  init(context: { parameters: { SettingsDefinition: Record<string, GroupDefinition> } }): void {
    window.addEventListener('storage', followOtherTabs)
    try {
      for (const [groupName, definition] of Object.entries(context.parameters.SettingsDefinition)) {
        definitions.set(groupName, definition)
        groups.get(groupName)?.define(definition)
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
  takeSynced(userSettings: Record<string, Record<string, unknown>>): void {
    for (const [groupName, sent] of Object.entries(userSettings)) getGroup(groupName).take(sent)
  },
  clearGroup: (groupName: string): void => getGroup(groupName).resetProperties(),
  clearExcept(storageKeys: string[]): void {
    for (const group of groups.values()) {
      if (!storageKeys.includes(group.storageKey)) group.resetProperties()
    }
  },
}
