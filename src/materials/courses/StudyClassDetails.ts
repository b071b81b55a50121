import type { StudyClassDocument } from '@/data/documents/UserDocuments'

/** The settings of a study class. `lastDayToEnroll` is always today, and `hoursPerDay` is always 0.5. */
export interface StudyClassDetails {
  privacy: string
  classDatesEnabled: boolean
  classStartDate: number | string
  lastDayToEnroll: string
  readingDays: string[]
  hoursPerDay: number
  allowDiscussions: boolean
  allowSkipBooks: boolean
}

export function createStudyClassDetails(properties: Partial<StudyClassDocument>): StudyClassDetails {
  const today = new Date().toLocaleDateString()
  return {
    privacy: properties.classType ?? '',
    classDatesEnabled: Boolean(properties.expectedDailyWork),
    classStartDate: properties.scheduledAt || today,
    lastDayToEnroll: today,
    readingDays: [...(properties.studyWeekDays ?? [])],
    hoursPerDay: 0.5,
    allowDiscussions: properties.allowDiscussions ?? false,
    allowSkipBooks: properties.allowSkipBooks ?? false,
  }
}
