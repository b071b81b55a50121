import { mapValues, pickBy } from 'es-toolkit'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadDocument } from '@/data/documents/loadDocument'
import type { UserSettingsDocument } from '@/data/documents/UserDocuments'

interface SettingsRequest {
  userSettings?: Record<string, unknown>
  groupName?: string
  /**
   * When the user changed each setting. If this is missing, all settings were changed now. A setting without a time was
   * never changed.
   */
  settingTimes?: Record<string, number>
}

/** The settings that are replicated to the user's other devices. */
export const UserSettingsController = {
  get: (_data: unknown, { userRW, owner }: DocumentContext): Promise<UserSettingsDocument | undefined> =>
    loadDocument<UserSettingsDocument>(userRW, documentIds.userSettings(owner)),

  /**
   * Saves the changed settings of a group. Every request contains the whole group, even settings that were changed
   * later on another device. Those keep their stored values.
   */
  async set(
    { userSettings, groupName, settingTimes }: SettingsRequest,
    { userRW, owner }: DocumentContext,
  ): Promise<void> {
    if (!userSettings || !groupName) return
    await changeDocument<UserSettingsDocument>(userRW, documentIds.userSettings(owner), (stored) => {
      const storedSettings = stored?.userSettings[groupName] ?? {}
      const storedTimes = stored?.settingTimes?.[groupName] ?? {}
      const changeTimes: Record<string, number> =
        settingTimes ?? mapValues(userSettings, (_value, key) => getTimeAfter(storedTimes[key]))
      const isNewer = (key: string): boolean =>
        storedSettings[key] === undefined || (changeTimes[key] ?? 0) > (storedTimes[key] ?? 0)
      const newSettings = pickBy(userSettings, (_value, key) => isNewer(key))
      if (stored && !Object.keys(newSettings).length) return undefined
      const newTimes = pickBy(changeTimes, (_time, key) => key in newSettings) as Record<string, number>
      return {
        type: 'userSettings',
        userSettings: { ...stored?.userSettings, [groupName]: { ...storedSettings, ...newSettings } },
        settingTimes: { ...stored?.settingTimes, [groupName]: { ...storedTimes, ...newTimes } },
        createdAt: stored?.createdAt ?? Date.now(),
        modifiedAt: getTimeAfter(stored?.modifiedAt),
      }
    })
  },
}
