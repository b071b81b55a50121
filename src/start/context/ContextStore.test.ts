import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AppSettings } from '@/core/settings/AppSettings'
import { createAppStore, type RootStore } from '@/core/store'
import { type Deferred, PromiseUtils } from '@/core/utilities/PromiseUtils'
import { LocalizationService } from '@/i18n/LocalizationService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { createContext } from '@/start/context/createContext'
import { stores } from '@/start/stores'

let store: RootStore
const htmlElement = document.documentElement
const changeLanguage = (lang: string) => store.dispatch('ContextStore/changeSystemLanguage', { lang })

beforeEach(async () => {
  localStorage.clear()
  // The settings of the previous test are still in memory.
  await AppSettings.setSystemLanguage('en')
  htmlElement.removeAttribute('dir')
  store = createAppStore(stores)
})
afterEach(() => vi.restoreAllMocks())

test('getters for the configuration return empty values until the context is created', async () => {
  expect(store.getters['ContextStore/brand']).toBe('')
  expect(store.getters['ContextStore/supportedLanguagesByName']).toEqual([])
  await createContext(store, '/')
  expect(store.getters['ContextStore/getBrandClass']).toBe('qor-app app-mode-reader')
  expect(store.getters['ContextStore/getYrnUrl']).toBe(`${location.origin}/server/outside/markup`)
  expect(store.getters['ContextStore/supportedLanguagesByName'].map(({ name }) => name)).toEqual([
    'en',
    'ru',
    'fr',
    'it',
    'es',
    'pt',
    'de',
    'ar',
    'fa',
  ])
  const getRange = store.getters['ContextStore/getPreviewRange']
  expect([getRange('qor'), getRange('fox'), getRange('')]).toEqual([
    { start: 'para_5', end: 'para_9' },
    {},
    {},
  ])
})

test('the writing direction of the page follows the interface language', async () => {
  htmlElement.dir = 'rtl'
  await changeLanguage('en')
  expect(htmlElement.dir).toBe('ltr')
  await changeLanguage('fa')
  expect(htmlElement.dir).toBe('rtl')
})

test.each(['arrive', 'cannot be loaded'])(
  'if the texts of a language %s after the user has chosen another one, the other one stays',
  async (result) => {
    const loads = new Map<string, Deferred>()
    vi.spyOn(LocalizationService, 'changeLanguage').mockImplementation((lang) => {
      const load = PromiseUtils.createDeferred()
      loads.set(lang, load)
      return load.promise
    })
    const changes = [changeLanguage('ar'), changeLanguage('de')]
    await expect.poll(() => loads.size).toBe(2)
    loads.get('de')?.resolve()
    await changes[1]
    if (result === 'arrive') loads.get('ar')?.resolve()
    else loads.get('ar')?.reject(new Error('No texts'))
    await Promise.allSettled(changes)
    expect(store.getters['ContextStore/getSystemLanguage']).toBe('de')
    expect(AppSettings.getSystemLanguage()).toBe('de')
    expect(htmlElement.dir).toBe('ltr')
  },
)

test('changing the language fails without effect if its texts cannot be loaded', async () => {
  await changeLanguage('de')
  vi.spyOn(LocalizationService, 'changeLanguage').mockRejectedValue(new Error('No texts'))
  await expect(changeLanguage('fr')).rejects.toThrow('No texts')
  expect(store.getters['ContextStore/getSystemLanguage']).toBe('de')
  expect(AppSettings.getSystemLanguage()).toBe('de')
})

test('if the texts of the saved language cannot be loaded, the page is in English until it is online again', async () => {
  await AppSettings.setSystemLanguage('fa')
  store = createAppStore(stores)
  vi.spyOn(LocalizationService, 'changeLanguage').mockRejectedValueOnce(new Error('No texts'))
  htmlElement.dir = 'rtl'
  await store.dispatch('ContextStore/setDefaultSystemLanguage')
  expect([store.getters['ContextStore/getSystemLanguage'], htmlElement.dir]).toEqual(['en', 'ltr'])

  OnlineStatusMonitor.setOnline()
  await expect.poll(() => store.getters['ContextStore/getSystemLanguage']).toBe('fa')
  expect(htmlElement.dir).toBe('rtl')
})

test('the language can be changed if the storage is full', async () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('Full')
  })
  await changeLanguage('de')
  expect(store.getters['ContextStore/getSystemLanguage']).toBe('de')
})

test('openUrl opens only safe links, in a tab that cannot access this page', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  for (const url of ['file:///etc/hosts', 'tel:1', 'data:text/html,x', 'https://example.org/']) {
    await store.dispatch('ContextStore/openUrl', { url })
  }
  await store.dispatch('ContextStore/openUrl', { url: 'https://example.org/', unsecure: true })
  expect(open.mock.calls).toEqual([
    ['https://example.org/', '_blank', 'noopener,noreferrer'],
    ['https://example.org/', '_blank', ''],
  ])
})
