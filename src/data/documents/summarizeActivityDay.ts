import { AppConstants } from '@/core/constants/AppConstants'
import type { ActivityDay } from '@/data/documents/UserDocuments'

type DaySummary = Pick<ActivityDay, 'totalWords' | 'minutesRead' | 'achievedGoal'>

/** Calculates the reading time from the number of words, and compares it with the goal in minutes. */
export function summarizeActivityDay(goal: number, totalWords: number): DaySummary {
  const minutesRead = totalWords / AppConstants.DEFAULT_AUDIO_SPEED
  return { totalWords, minutesRead, achievedGoal: goal !== 0 && minutesRead >= goal }
}
