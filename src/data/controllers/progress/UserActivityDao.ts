import { isEqual, isEqualWith } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import {
  recalculateActivity,
  type BookActivity,
  type UserActivity,
} from '@/data/controllers/progress/recalculateActivity'
import { ActivitySettings, isDefaultGoal } from '@/data/documents/ActivitySettings'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { loadDocument } from '@/data/documents/loadDocument'
import { getStoredList } from '@/data/documents/getStoredList'
import type { GoalSettings, UserActivityDocument } from '@/data/documents/UserDocuments'

const logger = getLogger('UserActivityDao')

const toActivity = (stored?: UserActivityDocument): UserActivity =>
  stored
    ? {
        activity: getStoredList(stored, stored.activity),
        achievement: stored.achievement,
        settings: stored.settings,
      }
    : recalculateActivity({})

/** Else each save would wake all of the user's devices. */
const isSameApartFromTimes = (one: unknown, other: unknown): boolean =>
  isEqualWith(one, other, (_one, _other, key) => (key === 'changedAt' ? true : undefined))

async function change(
  userRW: AgentDatabase,
  userId: string,
  recalculate: (current: UserActivity) => UserActivity | undefined,
): Promise<UserActivity> {
  const id = documentIds.userActivity(userId)
  const written = await changeDocument<UserActivityDocument>(userRW, id, (stored) => {
    const changed = recalculate(toActivity(stored))
    return changed && { userId, type: 'userActivity', ...changed }
  })
  return toActivity(written)
}

/** How much the user reads each day, and wants to. */
export const UserActivityDao = {
  async getActivity(userRW: AgentDatabase, userId: string): Promise<UserActivity> {
    return toActivity(await loadDocument(userRW, documentIds.userActivity(userId)))
  },

  updateActivity: (userRW: AgentDatabase, userId: string, book: BookActivity): Promise<UserActivity> =>
    change(userRW, userId, (current) => {
      const changed = recalculateActivity(current, book)
      return isSameApartFromTimes(changed.activity, current.activity) ? undefined : changed
    }),

  async updateActivitySettings(
    userRW: AgentDatabase,
    userId: string,
    settings: GoalSettings,
  ): Promise<UserActivity> {
    if (!new ActivitySettings(settings).isValid()) {
      logger.error("Activity settings are invalid. Settings wasn't saved")
      return UserActivityDao.getActivity(userRW, userId)
    }
    return change(userRW, userId, (current) => {
      const { goal, weekdays } = current.settings
      const isFirst = isDefaultGoal(current.settings)
      const isSame = goal === settings.goal && isEqual(weekdays, settings.weekdays)
      if (isSame && !isFirst) return undefined
      // Later than the choice that it replaces, also where this device's clock is behind.
      const changedAt = Math.max(settings.changedAt, isFirst ? 0 : current.settings.changedAt + 1)
      return recalculateActivity({ ...current, settings: { ...settings, changedAt, isDefault: false } })
    })
  },
}
