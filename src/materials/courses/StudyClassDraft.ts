import { toUtcDay } from '@/controls/fields/utcDay'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import { uuid } from '@/core/utilities/identifiers'
import { StudyClassTypes, type StudyClassType } from '@/materials/courses/StudyClassTypes'
import { WeekDays, type WeekDay } from '@/materials/courses/WeekDays'

/** A study class that is not saved yet. */
export interface StudyClassDraft {
  classId: string
  publicationId: string | null
  publicationType: PublicationType | null
  registeredAt: number
  classType: StudyClassType
  name: string
  description: string
  /** In the order of the week, beginning with Monday. */
  studyWeekDays: WeekDay[]
  allowDiscussions: boolean
  allowSkipBooks: boolean
  /** The planned reading time per day, in ms. */
  expectedDailyWork: number
  /** The last day on which students can join, as the time of midnight in UTC. */
  joinEndDate: number
  /** The first day of the class, as the time of midnight in UTC. */
  scheduledAt: number
}

/** In ms. */
export const HOUR = 3_600_000

/** Creates a study class for the user alone, with half an hour of reading every day from today on. */
export function createStudyClass({ name = '' }: { name?: string }): StudyClassDraft {
  const now = new Date()
  return {
    classId: uuid(),
    publicationId: null,
    publicationType: null,
    registeredAt: now.getTime(),
    classType: StudyClassTypes.INDEPENDENT_STUDY,
    // Only the beginning of a name, which the user can complete.
    name: `${name} Study of`,
    description: '',
    studyWeekDays: Object.values(WeekDays),
    allowDiscussions: false,
    allowSkipBooks: false,
    expectedDailyWork: HOUR / 2,
    joinEndDate: toUtcDay(now),
    scheduledAt: toUtcDay(now),
  }
}
