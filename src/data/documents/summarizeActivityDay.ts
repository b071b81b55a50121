import { AppConstants } from '@/core/constants/AppConstants'
import type { ActivityDay } from '@/data/documents/UserDocuments'

type Counted = Pick<ActivityDay, 'totalWords' | 'minutesRead' | 'achievedGoal'>

export function summarizeActivityDay(goal: number, totalWords: number): Counted {
  const minutesRead = totalWords / AppConstants.DEFAULT_AUDIO_SPEED
  return { totalWords, minutesRead, achievedGoal: goal !== 0 && minutesRead >= goal }
}
