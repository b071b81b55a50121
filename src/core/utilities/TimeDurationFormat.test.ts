import { expect, test } from 'vitest'
import { TimeDurationFormat } from '@/core/utilities/TimeDurationFormat'

const { timeDurationFilter } = TimeDurationFormat

test.each([
  [0, 'long', '0:00 minutes'],
  [undefined, '', '0:00'],
  [65_000, 'short', '1:05 m'],
  ['600000', '', '10:00'],
  [610_000, '', '0:10'],
  [3_720_000, 'short', '1:02 h'],
] as const)('%s ms with the label kind "%s" are formatted as "%s"', (duration, kind, text) => {
  expect(timeDurationFilter(duration, undefined, kind)).toBe(text)
})

test('with `onlyHours`, a duration is formatted as a number of hours without a label', () => {
  expect(timeDurationFilter(3_720_000, undefined, 'short', true)).toBe('1')
})
