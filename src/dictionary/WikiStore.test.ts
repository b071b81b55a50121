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
import { deserialize, type InTextRangeLocator, type RangeLocator } from '@/reader/text/LocatorModel'

let store: RootStore
const bookLanguage = ref('de')
const readingSettings = ref({ dictionaryMode: true, wikiMode: true })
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
    ReadingSettingsStore: { getters: { getReadingSettingsView: () => readingSettings.value as never } },
  })
})

test.each([
  ['the cat', 'cat', true],
  ['The Cat Sat', 'The Cat Sat', true],
  ['one two three four', 'one two three four', false],
  ['القط', '', false],
])(
  'for the selected text "%s", the term for Wikipedia is "%s" (can be looked up: %s)',
  (text, term, isValid) => {
    store.commit('WikiStore/setCurrentText', text)
    expect(store.getters['WikiStore/termForExplanation']).toBe(term)
    expect(store.getters['WikiStore/isValidWordsForWikiTerm']).toBe(isValid)
  },
)

const allEnabled = { dictionaryMode: true, wikiMode: true }
test.each([
  ['herring', allEnabled, ['exploreId', 'wikiId']],
  ['القط', allEnabled, ['exploreId']],
  ['Captain Isaura Bell', allEnabled, ['wikiId']],
  ['Captain Isaura Bell', { ...allEnabled, wikiMode: false }, []],
  ['the top of a', allEnabled, []],
  ['', allEnabled, []],
])(
  'for the text "%s" and the settings %o, the dictionary tabs that can have a result are %o',
  (text, settings, ids) => {
    readingSettings.value = settings
    store.commit('WikiStore/setCurrentText', text)
    expect(store.getters['WikiStore/answeringTabIds']).toEqual(ids)
  },
)

test('findSentence returns the sentence at the given offset, even if another sentence contains the same word', () => {
  expect(findSentence('One two. Three two five.', 'en', 3)).toContain('One two.')
  expect(findSentence('One two. Three two five.', 'en', 12)).toBe('Three two five.')
  expect(findSentence('Uno dos. Tres.', 'es', 0)).toBe('')
})

test('a definition that arrives after another word was selected is cached but not shown', async () => {
  const createData = (term: string) => ({ ...createEmptyExploreData(), term, publicationId: 'b' })
  const lateResponse = PromiseUtils.createDeferred<ExploreDefinition>()
  getDefinition.mockReturnValueOnce(lateResponse.promise).mockResolvedValueOnce({ term: 'new' })
  const [first, second] = [createData('old'), createData('new')]
  store.commit('WikiStore/setExploreData', first)
  const firstRequest = store.dispatch('WikiStore/processExploreData', first)
  store.commit('WikiStore/setExploreData', second)
  await store.dispatch('WikiStore/processExploreData', second)
  lateResponse.resolve({ term: 'old' })
  await firstRequest
  expect(store.getters['WikiStore/currentExploreDefinition']).toEqual({ term: 'new' })

  await store.dispatch('WikiStore/processExploreData', first)
  expect(store.getters['WikiStore/currentExploreDefinition']).toEqual({ term: 'old' })
  expect(getDefinition).toHaveBeenCalledTimes(2)
})

test('if the dictionary opens immediately after a selection, it shows the definition of the newly selected word', async () => {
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

test.each([
  ['nothing is found for them before its article arrives', [], [0, 1]],
  ['their article arrives last', [{ extract: 'a river' }], [1, 0]],
])(
  'the newest selection keeps its Wikipedia article if other words were selected before and %s',
  async (_title, firstArticles, order) => {
    const responses = [0, 1].map(() => PromiseUtils.createDeferred<{ extract: string }[]>())
    vi.spyOn(WikiService, 'getWikiExplanation')
      .mockReturnValueOnce(responses[0]!.promise)
      .mockReturnValueOnce(responses[1]!.promise)
    const loadArticle = async (term: string): Promise<void> => {
      store.commit('WikiStore/setCurrentText', term)
      await dictionaryTabs[1]!.initFn(store)
    }
    const requests = [loadArticle('Ferrow'), loadArticle('herring')]
    for (const index of order) {
      responses[index]?.resolve(index === 0 ? firstArticles : [{ extract: 'a fish' }])
      await requests[index]
    }
    expect(store.getters['WikiStore/wikiExplanations']).toMatchObject({ fullExplanation: 'a fish' })
    store.commit('WikiStore/setCurrentText', 'Ferrow')
    expect(store.getters['WikiStore/wikiExplanations']).toEqual({})
  },
)

test('words have no Wikipedia article if the server answers with an empty object', async () => {
  vi.spyOn(WikiService, 'getWikiExplanation').mockResolvedValue({} as never)
  await store.dispatch('WikiStore/addWikiExplanation', 'herring')
  expect(store.getters['WikiStore/wikiExplanations']).toMatchObject({ fullExplanation: '' })
})

test.each([
  ['a failed request', undefined],
  ['an empty response', {}],
])('a definition is requested again after %s', async (_title, response) => {
  getDefinition.mockReset().mockResolvedValue(response)
  await store.dispatch('WikiStore/processExploreData', createEmptyExploreData())
  await store.dispatch('WikiStore/processExploreData', createEmptyExploreData())
  expect(getDefinition).toHaveBeenCalledTimes(2)
  expect(store.getters['WikiStore/isExploreDefinitionEmpty']).toBe(true)
})

test('the translation languages are loaded when the application is online again, and only the choice of a user is saved', async () => {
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

test('a translation language that was chosen on another device is applied', async () => {
  await store.dispatch('WikiStore/initTranslatorLanguages')
  const userSettings = { TranslatorSettings: { translationLanguage: spanish } }
  const documents = [{ _id: 'usersettings-ann', type: 'userSettings', userSettings }]
  UnifiedSettingService.init({ parameters: { SettingsDefinition } })
  UnifiedSettingService.applyRemoteSettings({ userSettings })
  await runStoreHooks(store, 'onDocuments', { documents, areOthersOutdated: false, isInitial: false })
  expect(store.getters['WikiStore/getTranslatorLanguage']).toEqual(spanish)
})

test('selected text is translated from the language of its paragraph, which can differ from that of the book', async () => {
  const translate = vi.spyOn(WikiService, 'getTranslation').mockResolvedValue(undefined)
  const getParaLanguage = (paraId: string) => (paraId === 'para_3' ? 'ar' : 'en')
  store = createStoreForTest({
    WikiStore,
    BookStore: { getters: { getBookLanguage: () => 'en', getParaLanguage: () => getParaLanguage } },
    MaterialsStore: { getters: { getSelectedLocator: () => deserialize('3.0.4') as InTextRangeLocator } },
  })
  store.commit('WikiStore/setCurrentText', 'word')
  await store.dispatch('WikiStore/translateSelection', 'es')
  expect(translate).toHaveBeenCalledExactlyOnceWith('word', 'es', 'ar')
})

test('removeFormulas removes everything from the start of a formula to the last brace', () => {
  expect(removeFormulas('a {\\displaystyle x^2} b {c} d')).toBe('a  d')
})

test('HTML in a definition is escaped in the note that is created from it', () => {
  store.commit('WikiStore/setExploreDefinition', { term: '<b>a</b>', meaning: 'x < y' })
  expect(store.getters['WikiStore/currentExploreDefinitionEditView']).toBe(
    '<p><strong>&lt;b&gt;a&lt;/b&gt;</strong></p><p>x &lt; y</p>',
  )
})
