/*
 * Merges the daily reading activity and the goal settings from two versions of a user's document.
 * Days are matched by date, and a day that both versions have is merged by publication before its
 * summary is calculated again. The goal settings are chosen as a whole.
 */
import { orderBy } from 'es-toolkit'
import { isDefaultGoal } from '@/data/documents/ActivitySettings'
import { createListMerger, type FieldMerger } from '@/data/documents/fieldMergers/FieldMerger'
import { mergeMaps } from '@/data/documents/mergeLists'
import { summarizeActivityDay } from '@/data/documents/summarizeActivityDay'
import type { ActivityDay, GoalSettings } from '@/data/documents/UserDocuments'

type ReadWords = ActivityDay['publications'][string]

/** Chooses the larger number of words instead of the sum, because both devices may have counted the same words. */
const mergeReadWords = (mine: ReadWords, other: ReadWords): ReadWords => ({
  readWords: Math.max(mine.readWords || 0, other.readWords || 0),
  changedAt: Math.max(mine.changedAt, other.changedAt),
})

function mergeActivityDay(mine: ActivityDay, other: ActivityDay): ActivityDay {
  const isOtherLater = other.changedAt > mine.changedAt
  const later = isOtherLater ? other : mine
  const rule = { merge: mergeReadWords }
  const publications = mergeMaps(rule, mine.publications, other.publications, isOtherLater)
  // Adds up the merged publications instead of using a stored total. If one device has 100 words
  // for a publication and the other has 80 for it and 50 for a second one, the sum is 150.
  const words = Object.values(publications).reduce((sum, { readWords }) => sum + (readWords || 0), 0)
  // The summary comes last, so its fields replace those copied from the later day.
  return { ...later, publications, ...summarizeActivityDay(later.goal, words) }
}

const mergeActivity: FieldMerger = (...args) => {
  const merge = createListMerger<ActivityDay>(({ date }) => date, { merge: mergeActivityDay })
  return orderBy(merge(...args) as ActivityDay[], ['date'], ['asc'])
}

/** Prefers a goal that the user has set to the default goal, even if the default goal is newer. */
const mergeGoalSettings: FieldMerger = (mine, other) => {
  const [mySettings, otherSettings] = [mine, other] as (GoalSettings | undefined)[]
  const isSet = mySettings !== undefined && !isDefaultGoal(mySettings)
  const isOtherSet = otherSettings !== undefined && !isDefaultGoal(otherSettings)
  if (isSet !== isOtherSet) return isSet ? mine : other
  // Reached if both goals are set or neither is. With equal times, `mine` is kept.
  return (otherSettings?.changedAt ?? 0) > (mySettings?.changedAt ?? 0) ? other : mine
}

export const activityMergers: Record<string, FieldMerger> = {
  activity: mergeActivity,
  settings: mergeGoalSettings,
}
