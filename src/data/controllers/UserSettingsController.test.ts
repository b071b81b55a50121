import { expect, test } from 'vitest'
import { openPlaceForTest } from '@/data/controllers/openPlaceForTest'
import { UserSettingsController } from '@/data/controllers/UserSettingsController'

test('each group of settings replaces itself only', async () => {
  const place = openPlaceForTest()
  const groups = [
    { groupName: 'a', userSettings: { size: 1, old: 1 } },
    { groupName: 'b', userSettings: { size: 2 } },
    { groupName: 'a', userSettings: { size: 3 } },
  ]
  for (const group of groups) await UserSettingsController.set(group, place)
  expect(await place.userRW.get('usersettings-ann')).toMatchObject({
    type: 'userSettings',
    userSettings: { a: { size: 3 }, b: { size: 2 } },
  })
})
