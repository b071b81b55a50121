/*
 * Runs the reading settings module in a test store, with stubs for the getters it takes from other
 * modules. Each test starts with a book already open, because the setup dispatches
 * `initReadingSettings`. The tests then change settings through actions, mutations or an arriving
 * document, and read the result back through getters. `UnifiedSettingService` is not stubbed as a
 * whole, so reopening a book shows whether a value was really saved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { runStoreHooks } from '@/core/store'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { ReadingSettingsStore } from '@/reader/publication/ReadingSettingsStore'
import type { ReadingSettingsView } from '@/reader/publication/settings/ReadingSettingsView'
import { WrappingFontSize } from '@/reader/publication/settings/WrappingFontSize'

const book = { bookId: 'b1', lang: 'en', audioSpeed: 140 }

let store: RootStore

// The service must be initialised before `openBook`, which reads the saved settings from it.
beforeEach(async () => {
  localStorage.clear()
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  store = createStoreForTest({
    ReadingSettingsStore,
    ContextStore: { getters: { getCategoriesSettings: () => ({}) } },
    PublicationStore: { getters: { isPublicationHasRtl: () => false } },
  })
  await openBook()
})

afterEach(() => {
  vi.restoreAllMocks()
  // The service is shared by all tests here, so a mode saved by one test could otherwise reach the
  // next.
  UnifiedSettingService.clearGroup('ReaderSettings')
})

/**
 * Both modes deliberately differ from the configured ones, so a test can tell which source has
 * won.
 */
const openBook = (bookId = book.bookId) =>
  store.dispatch('ReadingSettingsStore/initReadingSettings', {
    ...book,
    bookId,
    highlightMode: 'Darken',
    scrollingMode: 'eachLineMode',
  })

test('the configured default modes have priority over the highlight and scrolling mode that the caller passes', () => {
  expect(store.getters['ReadingSettingsStore/getHighlightMode']).toBe('Highlight')
  expect(store.getters['ReadingSettingsStore/getScrollingMode']).toBe('eachPageMode')
})

test('if a setting cannot be saved, its block in the settings panel is hidden', async () => {
  vi.spyOn(UnifiedSettingService, 'setSetting').mockRejectedValue(new Error('full'))
  await store.dispatch('ReadingSettingsStore/increaseFontSize')
  await store.dispatch('ReadingSettingsStore/setWikiMode', { setting: false })
  await store.dispatch('ReadingSettingsStore/setHighlightMode', { setting: 'Underline' })

  // The size stays at 110 although saving failed, because the change is committed first.
  expect(store.getters['ReadingSettingsStore/getFontSize']).toBe(110)
  expect(store.getters['ReadingSettingsStore/getDisplayRules']).toMatchObject({
    fontSize: false,
    wikiMode: false,
  })
  expect(store.getters['ReadingSettingsStore/getIsSettingsIsUpdating']('wikiMode')).toBe(false)
  // The fallback is the constant default `Darken`, not the mode `Highlight` that was active before
  // the change.
  expect(store.getters['ReadingSettingsStore/getHighlightMode']).toBe('Darken')
})

test('settings from another device are applied and saved, but not sent back', async () => {
  const sync = vi.fn(async () => {})
  UnifiedSettingService.setRequest(sync)
  // The font size is not a synced setting, so 400 must be ignored and the size stays 100.
  const ReaderSettings = { scrollingMode: 'eachLineMode', wikiMode: false, fontSize: 400 }
  await store.dispatch('ReadingSettingsStore/updateUserSettingsStorage', { userSettings: { ReaderSettings } })
  // Opening the book again rebuilds the view from the saved values, which proves that they were
  // stored.
  await openBook()

  expect(store.getters['ReadingSettingsStore/getReadingSettingsView']).toMatchObject({
    scrollingMode: 'eachLineMode',
    wikiMode: false,
    fontSize: 100,
  })
  expect(sync).not.toHaveBeenCalled()
})

test('an older setting of another device does not replace what the user has chosen here', async () => {
  await store.dispatch('ReadingSettingsStore/setHighlightMode', { setting: 'Underline' })
  const userSettings = { ReaderSettings: { highlightMode: 'Darken' } }
  const documents = [{ _id: 'usersettings-ann', type: 'userSettings', userSettings }]
  await runStoreHooks(store, 'onDocuments', { documents, areOthersOutdated: false, isInitial: false })
  expect(store.getters['ReadingSettingsStore/getHighlightMode']).toBe('Underline')
})

// With a font of 22px, 17.6px is 0.8 times and 28.6px is 1.3 times that size, so popups do not
// grow in proportion to the setting.
test.each([
  [90, undefined],
  [100, '17.6px'],
  [400, '28.6px'],
])('at a font size of %i %, popups show text of the book in the size %s', (fontSize, size) => {
  store.commit('ReadingSettingsStore/setReadingSettings', {
    ...(store.getters['ReadingSettingsStore/getReadingSettingsView'] as ReadingSettingsView),
    font: { name: 'Gentium', styles: { 'font-size': '22px' } },
    fontSize,
  })
  expect(WrappingFontSize(store)).toBe(size)
})

test('each book keeps its own audio speed', async () => {
  const getSpeed = () => store.getters['ReadingSettingsStore/getReadingSettingsView'].audioSpeed
  // The speed is saved for `slow` while `b1` is open. Nothing is saved for `b1`, so it gets its
  // default of 140 again.
  await store.dispatch('ReadingSettingsStore/setAudioSpeed', { bookId: 'slow', audioSpeed: 100 })
  await openBook()
  expect(getSpeed()).toBe(140)
  await openBook('slow')
  expect(getSpeed()).toBe(100)
})

test('the playback rate is always between 0.5 and 1.5', async () => {
  const rateAt = (audioSpeed: number) => {
    store.commit('ReadingSettingsStore/setAudioSpeed', { audioSpeed })
    return store.getters['ReadingSettingsStore/getPlaybackRate']
  }
  // A speed of 140 gives the normal rate 1. The other two lie far enough outside to reach the
  // limits.
  expect([15, 140, 700].map(rateAt)).toEqual([0.5, 1, 1.5])
})
