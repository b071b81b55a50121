import { toUtcDay } from '@/controls/fields/utcDay'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import { uuid } from '@/core/utilities/identifiers'
import { StudyClassTypes, type StudyClassType } from '@/materials/courses/StudyClassTypes'
import { WeekDays, type WeekDay } from '@/materials/courses/WeekDays'

/** A study course that is not stored yet. */
export interface StudyClassDraft {
  classId: string
  publicationId: string | null
  publicationType: PublicationType | null
  registeredAt: number
  classType: StudyClassType
  name: string
  description: string
  /** In the order of the week. */
  studyWeekDays: WeekDay[]
  allowDiscussions: boolean
  allowSkipBooks: boolean
  /** In ms. */
  expectedDailyWork: number
  /** Days, as midnight in UTC. */
  joinEndDate: number
  scheduledAt: number
}

export const HOUR = 3_600_000

/** Half an hour a day from today on, for the user alone. */
export function createStudyClass({ name = '' }: { name?: string }): StudyClassDraft {
  const now = new Date()
  return {
    classId: uuid(),
    publicationId: null,
    publicationType: null,
    registeredAt: now.getTime(),
    classType: StudyClassTypes.INDEPENDENT_STUDY,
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
