import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'
import { createStoreForTest } from '@/core/createStoreForTest'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { RootStore } from '@/core/readerStore'
import { runStoreHooks } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { removeFormulas } from '@/dictionary/lookup/removeFormulas'
import { createEmptyExploreData, type ExploreDefinition } from '@/dictionary/lookup/ExploreData'
import { findSentence } from '@/dictionary/lookup/createExploreData'
import { dictionaryTabs } from '@/dictionary/popup/DictionaryTab'
import { WikiService } from '@/dictionary/WikiService'
import { WikiStore } from '@/dictionary/WikiStore'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { showSelectableTextForTest } from '@/reader/selection/showSelectableTextForTest'
import { deserialize, type RangeLocator } from '@/reader/text/LocatorModel'

let store: RootStore
const bookLanguage = ref('de')
const lookups = ref({ dictionaryMode: true, wikiMode: true })
const english = { language: 'en', name: 'English' }
const spanish = { language: 'es', name: 'Spanish' }
const getDefinition = vi.spyOn(WikiService, 'getExploreDefinition')
const getLanguages = vi.spyOn(WikiService, 'getTranslatorLanguages')

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  UnifiedSettingService.clearGroup('TranslatorSettings')
  getLanguages.mockResolvedValue([english, spanish])
  store = createStoreForTest({
    WikiStore,
    ContextStore: {
      getters: { getSystemLanguage: () => 'fr', isBlogApp: () => false, isOnline: () => true },
    },
    BookStore: { getters: { getBookLanguage: () => bookLanguage.value } },
    ReadingSettingsStore: { getters: { getReadingSettingsView: () => lookups.value as never } },
  })
})

test.each([
  ['the cat', 'cat', true],
  ['The Cat Sat', 'The Cat Sat', true],
  ['one two three four', 'one two three four', false],
  ['القط', '', false],
])('"%s" is looked up as "%s"', (text, term, isValid) => {
  store.commit('WikiStore/setCurrentText', text)
  expect(store.getters['WikiStore/termForExplanation']).toBe(term)
  expect(store.getters['WikiStore/isValidWordsForWikiTerm']).toBe(isValid)
})

const both = { dictionaryMode: true, wikiMode: true }
test.each([
  ['herring', both, ['exploreId', 'wikiId']],
  ['القط', both, ['exploreId']],
  ['Captain Isaura Bell', both, ['wikiId']],
  ['Captain Isaura Bell', { ...both, wikiMode: false }, []],
  ['the top of a', both, []],
  ['', both, []],
])('of "%s" with %o these tabs know something: %o', (text, settings, ids) => {
  lookups.value = settings
  store.commit('WikiStore/setCurrentText', text)
  expect(store.getters['WikiStore/answeringTabIds']).toEqual(ids)
})

test('the sentence is found by the place of the word, which may stand in two', () => {
  expect(findSentence('One two. Three two five.', 'en', 3)).toContain('One two.')
  expect(findSentence('One two. Three two five.', 'en', 12)).toBe('Three two five.')
  expect(findSentence('Uno dos. Tres.', 'es', 0)).toBe('')
})

test('a late answer is kept for its own word, and never shown for another one', async () => {
  const ask = (term: string) => ({ ...createEmptyExploreData(), term, publicationId: 'b' })
  const late = PromiseUtils.createDeferred<ExploreDefinition>()
  getDefinition.mockReturnValueOnce(late.promise).mockResolvedValueOnce({ term: 'new' })
  const [first, second] = [ask('old'), ask('new')]
  store.commit('WikiStore/setExploreData', first)
  const answered = store.dispatch('WikiStore/processExploreData', first)
  store.commit('WikiStore/setExploreData', second)
  await store.dispatch('WikiStore/processExploreData', second)
  late.resolve({ term: 'old' })
  await answered
  expect(store.getters['WikiStore/currentExploreDefinition']).toEqual({ term: 'new' })

  await store.dispatch('WikiStore/processExploreData', first)
  expect(store.getters['WikiStore/currentExploreDefinition']).toEqual({ term: 'old' })
  expect(getDefinition).toHaveBeenCalledTimes(2)
})

test('a look-up that opens at once waits for the words that are selected now', async () => {
  showSelectableTextForTest({ 1: 'Some words.' })
  getDefinition.mockImplementation(async ({ term }) => ({ term }))
  const select = (range: string) =>
    store.dispatch('WikiStore/createExploreData', {
      selectedLocator: deserialize(range) as RangeLocator,
      publicationId: 'b',
      selectedPara: document.getElementById('para_1'),
      sentenceLanguage: 'en',
      translatorLanguage: english,
    })
  store.commit('WikiStore/updateTranslateSetting', english)
  for (const [range, term] of [
    ['1.0.4', 'Some'],
    ['1.4.9', 'words'],
  ] as const) {
    void select(range)
    expect(store.getters['WikiStore/isExploreDefinitionEmpty']).toBe(true)
    await dictionaryTabs[0]!.initFn(store)
    expect(store.getters['WikiStore/currentExploreDefinition']).toEqual({ term })
  }
})

test('a late article of other words neither shows nor takes the place of the present one', async () => {
  const late = PromiseUtils.createDeferred<[]>()
  const present = PromiseUtils.createDeferred<{ extract: string }[]>()
  vi.spyOn(WikiService, 'getWikiExplanation')
    .mockReturnValueOnce(late.promise)
    .mockReturnValueOnce(present.promise)
  const ask = async (term: string): Promise<void> => {
    store.commit('WikiStore/setCurrentText', term)
    await dictionaryTabs[1]!.initFn(store)
  }
  const answered = [ask('Ferrow'), ask('herring')]
  late.resolve([])
  await answered[0]
  present.resolve([{ extract: 'a fish' }])
  await answered[1]
  expect(store.getters['WikiStore/wikiExplanations']).toMatchObject({ fullExplanation: 'a fish' })
  store.commit('WikiStore/setCurrentText', 'Ferrow')
  expect(store.getters['WikiStore/wikiExplanations']).toEqual({})
})

test('a failed look-up is asked again', async () => {
  getDefinition.mockResolvedValue(undefined)
  await store.dispatch('WikiStore/processExploreData', createEmptyExploreData())
  await store.dispatch('WikiStore/processExploreData', createEmptyExploreData())
  expect(getDefinition).toHaveBeenCalledTimes(2)
  expect(store.getters['WikiStore/isExploreDefinitionEmpty']).toBe(true)
})

test('the first language is no choice of the reader, and the languages come with the network', async () => {
  const save = vi.spyOn(UnifiedSettingService, 'setSetting')
  getLanguages.mockResolvedValueOnce([])
  await store.dispatch('WikiStore/initTranslatorLanguages')
  expect(store.getters['WikiStore/getSupportedLanguages']).toEqual([])
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => store.getters['WikiStore/getTranslatorLanguage']).toEqual(english)
  expect(save).not.toHaveBeenCalled()

  await store.dispatch('WikiStore/addTranslation', { targetLang: 'es' })
  expect(save).toHaveBeenCalledExactlyOnceWith('TranslatorSettings', 'translationLanguage', spanish, false)
  await store.dispatch('WikiStore/setTranslatorLanguage', { selectedLanguage: { language: 7 } })
  expect(store.getters['WikiStore/getTranslatorLanguage']).toEqual(spanish)

  await runStoreHooks(store, 'onSignOut')
  expect(store.getters['WikiStore/getTranslatorLanguage']).toEqual(english)
})

test('the language follows the user from device to device', async () => {
  await store.dispatch('WikiStore/initTranslatorLanguages')
  const userSettings = { TranslatorSettings: { translationLanguage: spanish } }
  const documents = [{ _id: 'usersettings-ann', type: 'userSettings', userSettings }]
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  UnifiedSettingService.applyRemoteSettings({ userSettings })
  await runStoreHooks(store, 'onDocuments', { documents, isInitial: false })
  expect(store.getters['WikiStore/getTranslatorLanguage']).toEqual(spanish)
})

test('formulas leave an article, and what words hold stays text in a note', () => {
  expect(removeFormulas('a {\\displaystyle x^2} b {c} d')).toBe('a  d')
  store.commit('WikiStore/setExploreDefinition', { term: '<b>a</b>', meaning: 'x < y' })
  expect(store.getters['WikiStore/currentExploreDefinitionEditView']).toBe(
    '<p><strong>&lt;b&gt;a&lt;/b&gt;</strong></p><p>x &lt; y</p>',
  )
})
