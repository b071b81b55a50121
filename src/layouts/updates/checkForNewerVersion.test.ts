/*
 * Checks how the store version and the build number decide whether there is an update.
 */
import { expect, test } from 'vitest'
import { hasNewerVersion } from '@/layouts/updates/checkForNewerVersion'

const current = { version: '2.9', build_number: '100' }

// The build number counts only without a store version: 101 > 100 is an update, but `{}` gives
// NaN, which is not greater.
test.each([
  ['iOS', { iosVersion: '2.10', buildnumber: 1 }, true],
  ['iOS', { iosVersion: '2.9.0', buildnumber: 101 }, false],
  ['Android', { iosVersion: '3.0', androidVersion: '', buildnumber: '101' }, true],
  ['Android', { androidVersion: '2.8.9', buildnumber: 101 }, false],
  ['Android', {}, false],
])(
  'on %s with version 2.9, the latest versions %j mean that there is an update: %s',
  (os, latest, isAvailable) => {
    expect(hasNewerVersion(latest, current, os)).toBe(isAvailable)
  },
)
