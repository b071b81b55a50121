import type { Achievement, ActivityDay } from '@/data/documents/UserDocuments'

/** Returns the longest sequence of days on which the goal was achieved. Days without a goal are skipped. */
function findBestStreak(days: readonly ActivityDay[]): number {
  let bestStreak = 0
  let streak = 0
  for (const { achievedGoal } of days.filter(({ goal }) => goal)) {
    streak = achievedGoal ? streak + 1 : 0
    bestStreak = Math.max(bestStreak, streak)
  }
  return bestStreak
}

/** Calculates the totals and records of the user's reading. */
export class UserAchievements {
  private totalRead: number
  private mostReading: number
  private bestStreak: number
  private completedBooks: Set<string>

  constructor({
    totalRead = 0,
    mostReading = 0,
    bestStreak = 0,
    completedBooks = [],
  }: Partial<Achievement> = {}) {
    this.totalRead = totalRead
    this.mostReading = mostReading
    this.bestStreak = bestStreak
    this.completedBooks = new Set(completedBooks)
  }

  /** The days must be sorted by date. */
  calcAchievements(days: readonly ActivityDay[]): this {
    this.bestStreak = findBestStreak(days)
    if (!days.length) return this
    this.totalRead = days.reduce((sum, { minutesRead }) => sum + minutesRead, 0)
    this.mostReading = Math.max(...days.map(({ minutesRead }) => minutesRead))
    return this
  }

  setCompletedBooks(ids: Iterable<string>): this {
    this.completedBooks = new Set(ids)
    return this
  }

  build(): Achievement {
    const { totalRead, mostReading, bestStreak, completedBooks } = this
    return { totalRead, mostReading, bestStreak, completedBooks: [...completedBooks] }
  }
}
