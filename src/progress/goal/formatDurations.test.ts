import { expect, test } from 'vitest'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { LocalizationService } from '@/i18n/LocalizationService'
import {
  formatHoursAndMinutes,
  formatMinutesAndSeconds,
  humanizeDuration,
} from '@/progress/goal/formatDurations'

test.each([
  [0, '0:00', '0:00', '0h 0m'],
  [7.25, '7:15', '0:07', '0h 7m'],
  [65, '65:00', '1:05', '1h 5m'],
  [1500, '1500:00', '25:00', '25h 0m'],
])(
  '%f minutes are "%s" in minutes and seconds, "%s" in hours and minutes, and "%s" with units',
  async (minutes, ...texts) => {
    LocalizationService.setContext(createTranslationRuntime())
    await LocalizationService.loadAllEnglishMessages()
    expect([
      formatMinutesAndSeconds(minutes),
      formatHoursAndMinutes(minutes),
      humanizeDuration(minutes),
    ]).toEqual(texts)
  },
)
