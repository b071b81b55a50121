import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AppSettings } from '@/core/settings/AppSettings'
import { createAppStore, type RootStore } from '@/core/store'
import { LocalizationService } from '@/i18n/LocalizationService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { createContext } from '@/start/context/createContext'
import { stores } from '@/start/stores'

let store: RootStore
const root = document.documentElement
const changeLanguage = (lang: string) => store.dispatch('ContextStore/changeSystemLanguage', { lang })

beforeEach(() => {
  localStorage.clear()
  root.removeAttribute('dir')
  store = createAppStore(stores)
})
afterEach(() => vi.restoreAllMocks())

test('before the start parameters have fallbacks, afterwards the values of the configuration', async () => {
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

test('the page always runs as the interface language in force is written', async () => {
  root.dir = 'rtl'
  await changeLanguage('en')
  expect(root.dir).toBe('ltr')
  await changeLanguage('fa')
  expect(root.dir).toBe('rtl')
})

test('the language chosen last stays when the texts of an earlier one arrive late', async () => {
  const loading = new Map<string, () => void>()
  vi.spyOn(LocalizationService, 'changeLanguage').mockImplementation(
    (lang) => new Promise((resolve) => loading.set(lang, resolve)),
  )
  const changes = [changeLanguage('ar'), changeLanguage('de')]
  await expect.poll(() => loading.size).toBe(2)
  loading.get('de')?.()
  loading.get('ar')?.()
  await Promise.all(changes)
  expect(store.getters['ContextStore/getSystemLanguage']).toBe('de')
  expect(root.dir).toBe('ltr')
})

test('a language without texts changes nothing, and says so', async () => {
  await changeLanguage('de')
  vi.spyOn(LocalizationService, 'changeLanguage').mockRejectedValue(new Error('No texts'))
  await expect(changeLanguage('fr')).rejects.toThrow('No texts')
  expect(store.getters['ContextStore/getSystemLanguage']).toBe('de')
  expect(AppSettings.getSystemLanguage()).toBe('de')
})

test('a saved language without texts gives way to English until the network is back', async () => {
  await AppSettings.setSystemLanguage('fa')
  store = createAppStore(stores)
  vi.spyOn(LocalizationService, 'changeLanguage').mockRejectedValueOnce(new Error('No texts'))
  root.dir = 'rtl'
  await store.dispatch('ContextStore/setDefaultSystemLanguage')
  expect([store.getters['ContextStore/getSystemLanguage'], root.dir]).toEqual(['en', 'ltr'])

  OnlineStatusMonitor.setOnline()
  await expect.poll(() => store.getters['ContextStore/getSystemLanguage']).toBe('fa')
  expect(root.dir).toBe('rtl')
})

test('a language can be chosen on a full device', async () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('Full')
  })
  await changeLanguage('de')
  expect(store.getters['ContextStore/getSystemLanguage']).toBe('de')
})

test('only links open, in a new tab that cannot reach back', async () => {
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
