import { beforeEach, expect, test } from 'vitest'
import { Brands } from '@/core/constants/application/Brands'
import { setReaderParts } from '@/reader/parts/ReaderParts'
import { type ContextMenuItem, createMenuItems } from '@/reader/selection/menu/createMenuItems'
import type { MenuState } from '@/reader/selection/menu/MenuState'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

const parseRange = (text: string) => deserialize(text) as InTextRangeLocator

/** Returns the state for a user who is signed in and online and has selected words of a narrated book. */
const createState = (changes: Partial<MenuState> = {}): MenuState => ({
  isHeader: false,
  isMultipleParaSelected: false,
  isMaxParaSelected: false,
  isElementVoiced: true,
  hasAudio: true,
  isCompilation: false,
  isReader: true,
  isEditor: false,
  isOffline: false,
  isAdmin: false,
  isUserEditor: false,
  isGuest: false,
  isDesktop: true,
  isDevice: false,
  hasYrnId: false,
  brand: Brands.QOR,
  locator: parseRange('3.4.9'),
  annotation: null,
  hasCategories: true,
  settings: { dictionaryAutoOpen: true } as MenuState['settings'],
  isOnline: true,
  isWindowShort: false,
  text: 'quick',
  language: 'en',
  ...changes,
})
const createSettings = (changes: Partial<MenuState['settings']>) => changes as MenuState['settings']
const annotation = { id: '1' } as unknown as MenuState['annotation']
const joinIds = (items: ContextMenuItem[]): string => items.map(({ id }) => id).join(' ')

beforeEach(() => {
  setReaderParts({ BaseShareControl: {} })
})

test.each<[string, Partial<MenuState>, string]>([
  ['a user', {}, 'HighlightControl play note extract bookmark copy socialSharing report'],
  [
    'an editor who is offline, in the Vorla edition, with annotated text',
    { isUserEditor: true, isOffline: true, isOnline: false, annotation, brand: Brands.VORLA },
    'HighlightControl editNote delete play note search bookmark copy blogQuote',
  ],
  [
    'a guest with annotated text',
    { isGuest: true, annotation },
    'HighlightControl play note extract bookmark copy socialSharing report',
  ],
  [
    'a compilation',
    { isCompilation: true, brand: Brands.VORLA },
    'HighlightControl note extract copy socialSharing report',
  ],
  [
    'a heading without narration',
    { isHeader: true, isElementVoiced: false },
    'HighlightControl note bookmark copy socialSharing',
  ],
  [
    'an administrator whose dictionary does not open by itself',
    { isAdmin: true, hasYrnId: true, settings: createSettings({ googleTranslate: true, wikiMode: true }) },
    'HighlightControl translate lookup play note extract bookmark copy socialSharing report correct blogQuote',
  ],
  [
    'a short window, where the dictionary does not open by itself',
    { isWindowShort: true, settings: createSettings({ dictionaryAutoOpen: true, dictionaryMode: true }) },
    'HighlightControl lookup play note extract bookmark copy socialSharing report',
  ],
])('the menu for %s shows only the entries that are available there', (_title, changes, ids) => {
  expect(joinIds(createMenuItems(createState(changes)))).toBe(ids)
})

test.each<[string, Partial<MenuState>, string]>([
  ['a few words', {}, ''],
  ['201 characters', { locator: parseRange('3.4.205') }, 'report'],
  ['200 characters', { locator: parseRange('3.4.204') }, ''],
  [
    'two paragraphs',
    { isMultipleParaSelected: true, text: '', locator: parseRange('3.4--4.2') },
    'HighlightControl note search bookmark report',
  ],
  ['21 paragraphs', { isMaxParaSelected: true }, 'extract copy socialSharing'],
  ['11 words', { text: 'a b c d e f g h i j k' }, 'search'],
  ['words while the user is offline', { isOnline: false }, 'search'],
])('the menu for %s disables only the entries that cannot be used', (_title, changes, ids) => {
  const items = createMenuItems(createState({ brand: Brands.VORLA, ...changes }))
  expect(joinIds(items.filter(({ disableIcon }) => disableIcon))).toBe(ids)
})
