/*
 * Checks that a day survives the conversion to local time and back.
 */
import { expect, onTestFinished, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { toLocalMidnight, toUtcDay } from '@/controls/fields/utcDay'

// One zone is behind UTC, the other ahead. Midnight in UTC on 1 March is still 28 February in Los
// Angeles.
test.each(['America/Los_Angeles', 'Pacific/Auckland'])(
  'a stored day is shown as the same day in the time zone %s',
  async (timezoneId) => {
    await cdp().send('Emulation.setTimezoneOverride', { timezoneId })
    onTestFinished(async () => void (await cdp().send('Emulation.setTimezoneOverride', { timezoneId: '' })))
    const stored = Date.UTC(2026, 2, 1)
    const shown = toLocalMidnight(stored)
    expect([shown.getMonth(), shown.getDate(), shown.getHours()]).toEqual([2, 1, 0])
    expect(toUtcDay(shown)).toBe(stored)
  },
)
