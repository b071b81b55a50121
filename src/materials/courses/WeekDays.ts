/** The days of the week as they are stored in study classes, in every language of the interface. */
export const WeekDays = {
  MONDAY: 'Monday',
  TUESDAY: 'Tuesday',
  WEDNESDAY: 'Wednesday',
  THURSDAY: 'Thursday',
  FRIDAY: 'Friday',
  SATURDAY: 'Saturday',
  SUNDAY: 'Sunday',
} as const

export type WeekDay = (typeof WeekDays)[keyof typeof WeekDays]
