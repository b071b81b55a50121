import type { Dayjs } from 'dayjs'
import { sortBy, sumBy } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import { summarizeActivityDay } from '@/data/documents/summarizeActivityDay'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { ActivityDay } from '@/data/documents/UserDocuments'

interface ReadWords {
  publicationId?: string
  words: number
}

type Publications = ActivityDay['publications']

export const formatActivityDate = (day: Dayjs): string => day.format(AppConstants.USER_ACTIVITY_DATE_FORMAT)

function addWords(publications: Publications, { publicationId, words }: ReadWords): Publications {
  if (!publicationId || !words) return publications
  const changedAt = getTimeAfter(publications[publicationId]?.changedAt)
  return { ...publications, [publicationId]: { readWords: words, changedAt } }
}

/** The words of a publication are all that it was read for on that day, and replace those from before. */
function countWords(publications: Publications, { publicationId, words }: ReadWords): number {
  const others = Object.entries(publications).filter(([id]) => id !== publicationId)
  return words + sumBy(others, ([, { readWords }]) => readWords || 0)
}

/** What the user read on each day; the given days stay as they are. */
export class ActivityDayList {
  private days: ActivityDay[]

  constructor(days: readonly ActivityDay[]) {
    this.days = [...days]
  }

  updateActivity(goal: number, day: Dayjs, read: ReadWords): void {
    this.update(goal, formatActivityDate(day), read)
  }

  /** For a day that is over: it keeps its goal, and never loses words. */
  raiseWordCount(date: string, read: Required<ReadWords>): void {
    const day = this.getActivityByDate(date)
    const known = day?.publications[read.publicationId]?.readWords ?? 0
    if (day && read.words > known) this.update(day.goal, date, read)
  }

  private update(goal: number, date: string, read: ReadWords): void {
    const known = this.getActivityByDate(date)
    const publications = known?.publications ?? {}
    const updated: ActivityDay = {
      goal,
      ...summarizeActivityDay(goal, countWords(publications, read)),
      date,
      publications: addWords(publications, read),
      changedAt: getTimeAfter(known?.changedAt),
    }
    this.days = known ? this.days.map((each) => (each === known ? updated : each)) : [...this.days, updated]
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
