import { expect, test, vi } from 'vitest'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'

test('init adds the defaults to groups that are in use already, and a failed sync keeps the new value', async () => {
  localStorage.clear()
  const group = UnifiedSettingService.getGroup('ReaderSettings')
  expect(group.get('dictionaryMode')).toBeUndefined()
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  expect(group.get('dictionaryMode')).toBe(true)

  const request = vi.fn(async () => Promise.reject(new Error('no network')))
  UnifiedSettingService.setRequest(request)
  await UnifiedSettingService.setSetting('ReaderSettings', 'dictionaryMode', false)
  expect(request).toHaveBeenCalledWith('post', 'UserSettingsController', 'set', {
    groupName: 'ReaderSettings',
    userSettings: expect.objectContaining({ dictionaryMode: false }),
    settingTimes: { dictionaryMode: expect.any(Number) },
  })
  expect(localStorage.getItem('ReaderSettings_ReaderSettings')).toContain('"dictionaryMode":false')

  await UnifiedSettingService.setSetting('session', 'runId', 'r1')
  expect(request).toHaveBeenCalledTimes(1)
  expect(UnifiedSettingService.getSetting('session', 'unknown')).toBeUndefined()
})

test('a setting that was changed in another tab is not lost when this tab changes the same group', async () => {
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  await UnifiedSettingService.setSetting('AudioSettings', 'book1', 120)
  const key = 'AudioSettings_AudioSettings'
  const newValue = JSON.stringify({ book1: 150 })
  localStorage.setItem(key, newValue)
  window.dispatchEvent(new StorageEvent('storage', { key, newValue }))
  await UnifiedSettingService.setSetting('AudioSettings', 'book2', 100)
  expect(JSON.parse(localStorage.getItem(key) ?? '')).toMatchObject({ book1: 150, book2: 100 })
})
