/** How often a recipient gets an activity report by email. */
export const ReportPeriods = {
  DAILY: 'daily',
  WEEKLY: 'weekly',
  ALL: 'all',
} as const

export type ReportPeriod = (typeof ReportPeriods)[keyof typeof ReportPeriods]
