import { beforeEach, expect, test, vi } from 'vitest'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { SettingGroup } from '@/core/settings/SettingGroup'

const sync = vi.fn(async () => undefined)

/** Creates a group that reads its values from local storage, as after a page load. */
const loadGroup = (name: keyof typeof SettingsDefinition): SettingGroup =>
  new SettingGroup(name, sync, SettingsDefinition[name])

beforeEach(() => {
  localStorage.clear()
  sync.mockClear()
})

test('a change stores the whole group and sends all its synced values', async () => {
  const group = loadGroup('ReaderSettings')
  expect(group.get('wikiMode')).toBe(true)
  await group.set('wikiMode', false)

  expect(JSON.parse(localStorage.getItem('ReaderSettings_ReaderSettings') ?? '')).toMatchObject({
    $groupName: 'ReaderSettings',
    wikiMode: false,
    fontSize: null,
    'fontName.fa': 'helvetica',
  })
  const synced = {
    googleTranslate: false,
    dictionaryMode: true,
    wikiMode: false,
    dictionaryAutoOpen: true,
    scrollingMode: 'eachPageMode',
    highlightMode: 'Highlight',
  }
  expect(sync.mock.calls).toEqual([['ReaderSettings', synced, { wikiMode: expect.any(Number) }]])
  expect(loadGroup('ReaderSettings').get('wikiMode')).toBe(false)
})

test('resetProperties restores the defaults, which are sent with the next change unless they are null', async () => {
  const reader = loadGroup('ReaderSettings')
  await reader.set('wikiMode', false, true)
  reader.resetProperties()
  expect(reader.get('wikiMode')).toBe(true)
  expect(loadGroup('ReaderSettings').get('wikiMode')).toBe(false)
  await reader.set('fontSize', 120)
  expect(sync).toHaveBeenLastCalledWith('ReaderSettings', expect.objectContaining({ wikiMode: true }), {})

  const translator = loadGroup('TranslatorSettings')
  await translator.set('translationLanguage', { language: 'de' }, true)
  translator.resetProperties()
  await translator.set('other', 1)
  expect(sync).toHaveBeenCalledTimes(1)
})

test('defaults replace only missing values and null, and stay the same when the returned object is changed', () => {
  localStorage.setItem('AudioSettings_AudioSettings', '{"minSpeed":0,"maxSpeed":null}')
  const audio = loadGroup('AudioSettings')
  expect(['defaultSpeed', 'minSpeed', 'maxSpeed'].map((key) => audio.get(key))).toEqual([140, 0, 250])

  const group = loadGroup('LibraryFilteringSettings')
  Object.assign(group.get('selectedFilter') ?? {}, { filter: 'changed' })
  group.resetProperties()
  expect(group.get('selectedFilter')).toEqual({ filter: '', timeStamp: 0 })
})

test('values from another device replace only older values of this device, also after a reload', async () => {
  const group = loadGroup('ReaderSettings')
  await group.set('wikiMode', false)
  const now = Date.now()
  const remoteValues = { wikiMode: true, googleTranslate: true }
  loadGroup('ReaderSettings').applyRemoteValues(remoteValues, {
    wikiMode: now - 5000,
    googleTranslate: now - 5000,
  })
  const reopened = loadGroup('ReaderSettings')
  expect([reopened.get('wikiMode'), reopened.get('googleTranslate')]).toEqual([false, true])
  reopened.applyRemoteValues(remoteValues, { wikiMode: now + 5000 })
  expect(reopened.get('wikiMode')).toBe(true)
  // This change is newer, although the clock of the other device is ahead.
  await reopened.set('wikiMode', false)
  reopened.applyRemoteValues(remoteValues, { wikiMode: now + 5000 })
  expect(reopened.get('wikiMode')).toBe(false)
})
