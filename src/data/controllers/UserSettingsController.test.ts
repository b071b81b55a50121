import { expect, test } from 'vitest'
import { openPlaceForTest } from '@/data/controllers/openPlaceForTest'
import type { UserSettingsDocument } from '@/data/documents/UserDocuments'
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

test('only what has changed gets a new time', async () => {
  const place = openPlaceForTest()
  const set = (size: number, mark: string) =>
    UserSettingsController.set({ groupName: 'a', userSettings: { size, mark } }, place)
  const getTimes = async () =>
    (await place.userRW.get<UserSettingsDocument>('usersettings-ann')).settingTimes?.a
  await set(1, 'line')
  const times = await getTimes()
  await set(2, 'line')
  expect(await getTimes()).toMatchObject({ mark: times?.mark })
  expect((await getTimes())?.size).toBeGreaterThan(times?.size ?? Infinity)
})
