import { beforeEach, expect, test, vi } from 'vitest'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { SettingGroup } from '@/core/settings/SettingGroup'

const sync = vi.fn(async () => undefined)

/** Each new object reads local storage, as after a page load. */
const openGroup = (name: keyof typeof SettingsDefinition): SettingGroup =>
  new SettingGroup(name, sync, SettingsDefinition[name])

beforeEach(() => {
  localStorage.clear()
  sync.mockClear()
})

test('a write stores the whole group and sends every synced key; it outlives a reload', async () => {
  const group = openGroup('ReaderSettings')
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
  expect(openGroup('ReaderSettings').get('wikiMode')).toBe(false)
})

test('a cleared group holds its defaults again and sends them, never an empty value', async () => {
  const reader = openGroup('ReaderSettings')
  await reader.set('wikiMode', false, true)
  reader.resetProperties()
  expect(reader.get('wikiMode')).toBe(true)
  expect(openGroup('ReaderSettings').get('wikiMode')).toBe(false)
  await reader.set('fontSize', 120)
  expect(sync).toHaveBeenLastCalledWith('ReaderSettings', expect.objectContaining({ wikiMode: true }), {})

  const translator = openGroup('TranslatorSettings')
  await translator.set('translationLanguage', { language: 'de' }, true)
  translator.resetProperties()
  await translator.set('other', 1)
  expect(sync).toHaveBeenCalledTimes(1)
})

test('only an absent or empty stored value takes the default, which is not shared', () => {
  localStorage.setItem('AudioSettings_AudioSettings', '{"minSpeed":0,"maxSpeed":null}')
  const audio = openGroup('AudioSettings')
  expect(['defaultSpeed', 'minSpeed', 'maxSpeed'].map((key) => audio.get(key))).toEqual([140, 0, 250])

  const group = openGroup('LibraryFilteringSettings')
  Object.assign(group.get('selectedFilter') ?? {}, { filter: 'changed' })
  group.resetProperties()
  expect(group.get('selectedFilter')).toEqual({ filter: '', timeStamp: 0 })
})

test('what arrives goes before older choices only, also after a reload', async () => {
  const group = openGroup('ReaderSettings')
  await group.set('wikiMode', false)
  const now = Date.now()
  const sent = { wikiMode: true, googleTranslate: true }
  openGroup('ReaderSettings').applyRemoteValues(sent, { wikiMode: now - 5000, googleTranslate: now - 5000 })
  const reopened = openGroup('ReaderSettings')
  expect([reopened.get('wikiMode'), reopened.get('googleTranslate')]).toEqual([false, true])
  reopened.applyRemoteValues(sent, { wikiMode: now + 5000 })
  expect(reopened.get('wikiMode')).toBe(true)
  // The other device's clock is ahead.
  await reopened.set('wikiMode', false)
  reopened.applyRemoteValues(sent, { wikiMode: now + 5000 })
  expect(reopened.get('wikiMode')).toBe(false)
})
