import { isEqual, mapValues, pickBy } from 'es-toolkit'
import type { DocumentPlace } from '@/data/controllers/OfflineHandler'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { laterThan } from '@/data/documents/laterThan'
import type { UserSettingsDocument } from '@/data/documents/UserDocuments'

interface SettingsRequest {
  userSettings?: Record<string, unknown>
  groupName?: string
}

/** The settings that follow the user to other devices. */
export const UserSettingsController = {
  async set({ userSettings, groupName }: SettingsRequest, { userRW, owner }: DocumentPlace): Promise<void> {
    if (!userSettings || !groupName) return
    await changeDocument<UserSettingsDocument>(userRW, documentIds.userSettings(owner), (stored) => {
      const before = stored?.userSettings[groupName]
      const times = stored?.settingTimes?.[groupName]
      const changed = pickBy(userSettings, (value, key) => !isEqual(value, before?.[key]))
      const changeTimes = mapValues(changed, (_value, key) => laterThan(times?.[key]))
      return {
        type: 'userSettings',
        userSettings: { ...stored?.userSettings, [groupName]: userSettings },
        settingTimes: { ...stored?.settingTimes, [groupName]: { ...times, ...changeTimes } },
        createdAt: stored?.createdAt ?? Date.now(),
        modifiedAt: laterThan(stored?.modifiedAt),
      }
    })
  },
}
