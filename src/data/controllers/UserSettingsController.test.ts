/*
 * Checks how `UserSettingsController.set` merges a sent group into the stored document, first
 * without times for the settings and then with them.
 */
import { expect, test } from 'vitest'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'
import { UserSettingsController } from '@/data/controllers/UserSettingsController'

test('saving a setting group leaves the other groups unchanged', async () => {
  const context = createDocumentContextForTest()
  const groups = [
    { groupName: 'a', userSettings: { size: 1, old: 1 } },
    { groupName: 'b', userSettings: { size: 2 } },
    { groupName: 'a', userSettings: { size: 3 } },
  ]
  // Saved one after another, so the last size of group `a` wins.
  for (const group of groups) await UserSettingsController.set(group, context)
  expect(await context.userRW.get('usersettings-ann')).toMatchObject({
    type: 'userSettings',
    userSettings: { a: { size: 3 }, b: { size: 2 } },
  })
})

test('saving a group replaces only stored settings that are older than the sent ones', async () => {
  const context = createDocumentContextForTest()
  const set = (userSettings: object, settingTimes: Record<string, number>) =>
    UserSettingsController.set({ groupName: 'a', userSettings: { ...userSettings }, settingTimes }, context)
  // `mark` has no time but is saved, because no value is stored yet.
  await set({ size: 1, mark: 'line' }, { size: 1 })
  // Time 1 is not later than the stored 1, so size 2 is dropped. `mark` has time 2 and is
  // replaced.
  await set({ size: 2, mark: 'word' }, { size: 1, mark: 2 })
  // Without a time, `mark` counts as 0 against the stored 2 and stays `word`.
  await set({ size: 3, mark: 'line' }, { size: 3 })
  expect(await UserSettingsController.get({}, context)).toMatchObject({
    userSettings: { a: { size: 3, mark: 'word' } },
    settingTimes: { a: { size: 3, mark: 2 } },
  })
})
