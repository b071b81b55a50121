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

test.each([
  [
    'another tab has changed a setting, this tab keeps the change',
    { book1: 150 },
    { book1: 150, book2: 100 },
  ],
  [
    'the user has signed out in another tab, this tab forgets their settings',
    null,
    { book1: null, book2: 100 },
  ],
])('if %s when it changes the same group', async (_title, storedByOtherTab, expected) => {
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  await UnifiedSettingService.setSetting('AudioSettings', 'book1', 120)
  const key = 'AudioSettings_AudioSettings'
  const newValue = storedByOtherTab && JSON.stringify(storedByOtherTab)
  if (newValue) localStorage.setItem(key, newValue)
  else localStorage.removeItem(key)
  window.dispatchEvent(new StorageEvent('storage', { key, newValue }))
  await UnifiedSettingService.setSetting('AudioSettings', 'book2', 100)
  expect(JSON.parse(localStorage.getItem(key) ?? '')).toMatchObject(expected)
})

test('a setting of another device applies even if nothing has used its group yet', () => {
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  const translationLanguage = { language: 'fr', name: 'French' }
  UnifiedSettingService.applyRemoteSettings({ userSettings: { TranslatorSettings: { translationLanguage } } })
  const applied = UnifiedSettingService.getSetting('TranslatorSettings', 'translationLanguage')
  expect(applied).toEqual(translationLanguage)
})

test.each([
  ['the page was closed before a change was sent, the change', () => undefined, false],
  [
    "the user has signed in to an account, the account's value",
    () => UnifiedSettingService.preferRemoteSettings(),
    true,
  ],
])(
  'if %s applies after the next sync, on this device and on the server',
  async (_title, signIn, wikiMode) => {
    UnifiedSettingService.init({ parameters: { SettingsDefinition } })
    UnifiedSettingService.setRequest(() => Promise.reject(new Error('no network')))
    await UnifiedSettingService.setSetting('ReaderSettings', 'wikiMode', false)
    signIn()
    const stored = {
      userSettings: { ReaderSettings: { wikiMode: true } },
      settingTimes: { ReaderSettings: { wikiMode: Date.now() - 5000 } },
    }
    const sent: unknown[] = []
    UnifiedSettingService.setRequest(async (method, _controller, _action, data) => {
      if (method === 'get') return { data: stored }
      sent.push(data)
      return undefined
    })
    await UnifiedSettingService.syncWithServer()
    expect(UnifiedSettingService.getSetting('ReaderSettings', 'wikiMode')).toBe(wikiMode)
    expect(sent).toContainEqual(
      expect.objectContaining({
        groupName: 'ReaderSettings',
        userSettings: expect.objectContaining({ wikiMode }),
      }),
    )
  },
)
