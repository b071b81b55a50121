import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { ReadingFonts } from '@/core/configuration/ReadingFonts'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { mountForTest } from '@/layouts/mountForTest'
import { ReadingSettingsStore } from '@/reader/publication/ReadingSettingsStore'
import ReadingSettingsComponent from '@/reader/view/settings/ReadingSettingsComponent.vue'

interface Options {
  isCompilation?: boolean
  audio?: boolean
  isGuest?: boolean
  isAdmin?: boolean
}

let store: RootStore

async function mountSettings(options: Options = {}): Promise<HTMLElement> {
  const state = reactive({ audio: true, ...options })
  store = createStoreForTest({
    ReadingSettingsStore,
    ContextStore: { getters: { getCategoriesSettings: () => ({}), isOnline: () => true } },
    ManagePopupStore: { actions: { closePopup: async () => undefined } },
    OpenParameterStore: { getters: { getPublicationId: () => 'b1' } },
    PublicationStore: {
      getters: {
        isPublicationHasRtl: () => false,
        isCompilationOpen: () => state.isCompilation ?? false,
        getMeta: () => () => ({ audio: state.audio }) as never,
        getBookLanguage: () => 'en',
      },
    },
    UserStore: {
      getters: { isGuestUser: () => state.isGuest ?? false, isUserAdmin: () => state.isAdmin ?? false },
    },
    WikiStore: { getters: { getTranslatorLanguage: () => ({}) } },
  })
  await store.dispatch('ReadingSettingsStore/setFonts', { customs: ReadingFonts })
  await store.dispatch('ReadingSettingsStore/initReadingSettings', {
    bookId: 'b1',
    lang: 'en',
    audioSpeed: 140,
    highlightMode: 'Darken',
    scrollingMode: 'eachPageMode',
  })
  return (await mountForTest(ReadingSettingsComponent, { store, props: { popupContext: {} } })).element
}

const blockSelectors: Record<string, string> = {
  fonts: '.font-family-block',
  speed: '#audioSpeedRange, .range-wrapper',
  size: '.font-size-control-block',
  themes: '.theme-change-items',
  lookup: '.dictionaries-list-block',
  scrolling: '.reading-mode-block',
  highlight: '.underline-mode',
}
const listShownSettings = (element: HTMLElement): string[] => [
  ...Object.keys(blockSelectors).filter((name) => element.querySelector(blockSelectors[name] ?? '')),
  ...[...element.querySelectorAll('.switcher-wrapper')].map(({ textContent }) => textContent?.trim() ?? ''),
]

beforeEach(() => {
  localStorage.clear()
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  UnifiedSettingService.clearGroup('ReaderSettings')
})

const [marginNotes, footnotes, autoPlay] = ['Expanded Margin Notes', 'Expanded Footnotes', 'Auto-play notes:']
const autoOpen = 'Auto-open dictionaries popup:'

test.each([
  [
    'a user with a narrated book',
    {},
    1000,
    [
      'fonts',
      'speed',
      'size',
      'themes',
      'lookup',
      'scrolling',
      'highlight',
      marginNotes,
      footnotes,
      autoPlay,
      autoOpen,
    ],
  ],
  [
    'a guest with a book without narration, in a narrow window',
    { audio: false, isGuest: true },
    799,
    ['fonts', 'size', 'themes', 'lookup', footnotes, autoOpen],
  ],
  [
    'an administrator with a compilation',
    { isCompilation: true, isAdmin: true },
    1000,
    ['fonts', 'speed', 'size', 'themes', 'highlight', autoPlay],
  ],
])('%s sees only the settings that apply', async (_title, options, width, expected) => {
  vi.stubGlobal('innerWidth', width)
  expect(listShownSettings(await mountSettings(options))).toEqual(expected)
})

test('the button for a larger font is disabled at the largest size', async () => {
  const element = await mountSettings()
  const size = element.querySelector('.font-size-control-block') as HTMLElement
  const [minus, plus] = size.querySelectorAll('button')
  for (let clicks = 0; clicks < 60; clicks += 1) {
    plus?.click()
    await nextTick()
  }
  expect([size.querySelector('strong')?.textContent, plus?.className.includes('disabled')]).toEqual([
    '400%',
    true,
  ])
  expect(minus?.className.includes('disabled')).toBe(false)
})

test('the buttons for the audio speed change it in steps, but not beyond the limit', async () => {
  const element = await mountSettings()
  const [minus, plus] = element.querySelectorAll<HTMLElement>('.scale-description-block button')
  minus?.click()
  await nextTick()
  expect(store.getters['ReadingSettingsStore/getReadingSettingsView'].audioSpeed).toBe(130)
  for (let clicks = 0; clicks < 9; clicks += 1) {
    plus?.click()
    await nextTick()
  }
  expect(element.querySelector('.title-value')?.textContent).toBe('190 words per minute')
})

test('the shown audio speed follows a change in the store', async () => {
  const element = await mountSettings()
  await store.dispatch('ReadingSettingsStore/setAudioSpeed', { bookId: 'b1', audioSpeed: 150 })
  expect(element.querySelector('.title-value')?.textContent).toBe('150 words per minute')
})

test('a switch whose setting cannot be saved is hidden, but the dictionary checkboxes stay', async () => {
  const element = await mountSettings()
  const switches = element.querySelectorAll<HTMLElement>('.v-switch input')
  vi.spyOn(UnifiedSettingService, 'setSetting').mockRejectedValue(new Error('full'))
  switches.item(switches.length - 1).click()
  await expect.poll(() => listShownSettings(element)).not.toContain(autoOpen)
  element.querySelector<HTMLElement>('.dictionaries-list-block input')?.click()
  await expect.poll(() => store.getters['ReadingSettingsStore/getDisplayRules'].dictionaryMode).toBe(false)
  expect(element.querySelectorAll('.dictionaries-list-block input')).toHaveLength(2)
})
