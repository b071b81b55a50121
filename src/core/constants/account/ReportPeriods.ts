export const ReportPeriods = {
  DAILY: 'daily',
  WEEKLY: 'weekly',
  ALL: 'all',
} as const

export type ReportPeriod = (typeof ReportPeriods)[keyof typeof ReportPeriods]
