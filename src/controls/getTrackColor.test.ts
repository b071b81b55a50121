/*
 * Checks the conversion of hexadecimal colours to `rgba()`.
 */
import { expect, test } from 'vitest'
import { getTrackColor } from './getTrackColor'

// In "#f008", the last digit is doubled to 88, which is 136, and replaces the default opacity.
test.each([
  ['#FC6539', 'rgba(252, 101, 57, 0.5)'],
  ['#f00', 'rgba(255, 0, 0, 0.5)'],
  ['#f008', `rgba(255, 0, 0, ${136 / 255})`],
])('in a progress ring with the colour %s, the unfilled part is %s', (color, track) =>
  expect(getTrackColor(color)).toBe(track),
)

test('a colour that is not hexadecimal throws an error', () =>
  expect(() => getTrackColor('red')).toThrow('Invalid HEX'))
