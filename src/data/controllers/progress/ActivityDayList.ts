import type { Dayjs } from 'dayjs'
import { sortBy, sumBy } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import { summarizeActivityDay } from '@/data/documents/summarizeActivityDay'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { ActivityDay } from '@/data/documents/UserDocuments'

/** How many words of a publication were read on one day. */
interface ReadWords {
  publicationId?: string
  words: number
}

type Publications = ActivityDay['publications']

export const formatActivityDate = (day: Dayjs): string => day.format(AppConstants.USER_ACTIVITY_DATE_FORMAT)

function setWordCount(publications: Publications, { publicationId, words }: ReadWords): Publications {
  if (!publicationId || !words) return publications
  const changedAt = getTimeAfter(publications[publicationId]?.changedAt)
  return { ...publications, [publicationId]: { readWords: words, changedAt } }
}

/**
 * Returns how many words were read in all publications. For the given publication, `words` counts instead of the stored
 * number.
 */
function sumWords(publications: Publications, { publicationId, words }: ReadWords): number {
  const otherPublications = Object.entries(publications).filter(([id]) => id !== publicationId)
  return words + sumBy(otherPublications, ([, { readWords }]) => readWords || 0)
}

/** How much the user has read on each day. Does not change the list that it is created from. */
export class ActivityDayList {
  private days: ActivityDay[]

  constructor(days: readonly ActivityDay[]) {
    this.days = [...days]
  }

  updateActivity(goal: number, day: Dayjs, read: ReadWords): void {
    this.updateDay(goal, formatActivityDate(day), read)
  }

  /** Increases the number of words of a past day, but never reduces it. The goal of the day stays the same. */
  raiseWordCount(date: string, read: Required<ReadWords>): void {
    const day = this.getActivityByDate(date)
    const storedWords = day?.publications[read.publicationId]?.readWords ?? 0
    if (day && read.words > storedWords) this.updateDay(day.goal, date, read)
  }

  private updateDay(goal: number, date: string, read: ReadWords): void {
    const stored = this.getActivityByDate(date)
    const publications = stored?.publications ?? {}
    const updated: ActivityDay = {
      goal,
      ...summarizeActivityDay(goal, sumWords(publications, read)),
      date,
      publications: setWordCount(publications, read),
      changedAt: getTimeAfter(stored?.changedAt),
    }
    this.days = stored ? this.days.map((each) => (each === stored ? updated : each)) : [...this.days, updated]
  }

  deleteActivitiesAfterDate(date: string): void {
    this.days = this.days.filter((day) => day.date <= date)
  }

  getActivityByDate(date: string): ActivityDay | undefined {
    return this.days.findLast((day) => day.date === date)
  }

  hasPublicationInActivity(publicationId: string): boolean {
    return this.days.some(({ publications }) => Object.hasOwn(publications, publicationId))
  }

  build(): ActivityDay[] {
    return sortBy(this.days, ['date'])
  }
}
