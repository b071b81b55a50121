/*
 * Stores the reading days, achievements and goal settings of a user in one document and leaves the
 * calculation to `recalculateActivity`. Both kinds of update go through `changeActivity`, whose
 * callback gets the current state and returns the new one, or undefined if there is nothing to
 * save. Reads and updates return the same shape, with calculated defaults if there is no document.
 */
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

/** Ignores the times of changes. Otherwise, every save would be replicated to all devices of the user. */
const isSameActivity = (activity: unknown, other: unknown): boolean =>
  isEqualWith(activity, other, (_value, _otherValue, key) => (key === 'changedAt' ? true : undefined))

async function changeActivity(
  userRW: AgentDatabase,
  userId: string,
  recalculate: (current: UserActivity) => UserActivity | undefined,
): Promise<UserActivity> {
  const id = documentIds.userActivity(userId)
  const written = await changeDocument<UserActivityDocument>(userRW, id, (stored) => {
    const changed = recalculate(toActivity(stored))
    // Passes undefined on, so that an unchanged activity does not become a new document.
    return changed && { userId, type: 'userActivity', ...changed }
  })
  return toActivity(written)
}

/** How much the user has read on each day, and their daily goals. */
export const UserActivityDao = {
  async getActivity(userRW: AgentDatabase, userId: string): Promise<UserActivity> {
    return toActivity(await loadDocument(userRW, documentIds.userActivity(userId)))
  },

  updateActivity: (userRW: AgentDatabase, userId: string, book: BookActivity): Promise<UserActivity> =>
    changeActivity(userRW, userId, (current) => {
      const changed = recalculateActivity(current, book)
      return isSameActivity(changed.activity, current.activity) ? undefined : changed
    }),

  async updateActivitySettings(
    userRW: AgentDatabase,
    userId: string,
    settings: GoalSettings,
  ): Promise<UserActivity> {
    // A `changedAt` of NaN would otherwise pass through `Math.max` below and be stored. The caller
    // gets no exception, but the stored activity with its old settings.
    if (!new ActivitySettings(settings).isValid()) {
      logger.error("Activity settings are invalid. Settings wasn't saved")
      return UserActivityDao.getActivity(userRW, userId)
    }
    return changeActivity(userRW, userId, (current) => {
      const { goal, weekdays } = current.settings
      const wasDefault = isDefaultGoal(current.settings)
      const isSame = goal === settings.goal && isEqual(weekdays, settings.weekdays)
      // Choosing the same values as the default is still a change: 20 minutes on all seven days
      // then becomes the user's own goal, with `isDefault` set to false.
      if (isSame && !wasDefault) return undefined
      // Must be later than the replaced settings, even if the clock of this device is slow. When documents are merged,
      // a default goal is replaced in any case.
      const changedAt = Math.max(settings.changedAt, wasDefault ? 0 : current.settings.changedAt + 1)
      // If the stored time is 1000 and the new one 900, `changedAt` becomes 1001, but over a
      // default goal it stays 900. No book is passed, so the completed books are kept, while
      // today's record takes the new goal.
      return recalculateActivity({ ...current, settings: { ...settings, changedAt, isDefault: false } })
    })
  },
}
