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
  /** When each was chosen; without them all of them were just now, and one without a time never was. */
  settingTimes?: Record<string, number>
}

/** The settings that follow the user to other devices. */
export const UserSettingsController = {
  get: (_data: unknown, { userRW, owner }: DocumentContext): Promise<UserSettingsDocument | undefined> =>
    loadDocument<UserSettingsDocument>(userRW, documentIds.userSettings(owner)),

  /** What another device has chosen since stands: every request holds the whole group. */
  async set(
    { userSettings, groupName, settingTimes }: SettingsRequest,
    { userRW, owner }: DocumentContext,
  ): Promise<void> {
    if (!userSettings || !groupName) return
    await changeDocument<UserSettingsDocument>(userRW, documentIds.userSettings(owner), (stored) => {
      const before = stored?.userSettings[groupName] ?? {}
      const times = stored?.settingTimes?.[groupName] ?? {}
      const chosenAt: Record<string, number> =
        settingTimes ?? mapValues(userSettings, (_value, key) => getTimeAfter(times[key]))
      const isNews = (key: string): boolean =>
        before[key] === undefined || (chosenAt[key] ?? 0) > (times[key] ?? 0)
      const news = pickBy(userSettings, (_value, key) => isNews(key))
      if (stored && !Object.keys(news).length) return undefined
      const newTimes = pickBy(chosenAt, (_time, key) => key in news) as Record<string, number>
      return {
        type: 'userSettings',
        userSettings: { ...stored?.userSettings, [groupName]: { ...before, ...news } },
        settingTimes: { ...stored?.settingTimes, [groupName]: { ...times, ...newTimes } },
        createdAt: stored?.createdAt ?? Date.now(),
        modifiedAt: getTimeAfter(stored?.modifiedAt),
      }
    })
  },
}
