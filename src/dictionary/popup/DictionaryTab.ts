import type { Component } from 'vue'
import { LookupTabIds } from '@/core/constants/materials/LookupTabIds'
import type { AppStore } from '@/core/readerStore'
import { getLogger } from '@/core/logging/Logger'
import ExploreDefinitions from '@/dictionary/popup/ExploreDefinitions.vue'
import Wiki from '@/dictionary/popup/Wiki.vue'
import { isExploreDataComplete } from '@/dictionary/lookup/ExploreData'

/** A tab of the dictionary popup. */
export interface DictionaryTab {
  id: string
  /** The message key of the label. */
  name: string
  /** The message key of the text that is shown if nothing was found. */
  emptyStateMessage: string
  /** The reading setting that enables the tab. */
  settingsName: 'dictionaryMode' | 'wikiMode'
  component: Component
  /** Looks up the selected text, and saves the result in the store. */
  initFn(store: AppStore): Promise<void>
  /** Whether the store has a result for the selected text. */
  hasContent(store: AppStore): boolean
}

// The tabs are loaded by `DictionaryPopup`, so their errors appear under its name.
const logger = getLogger('DictionaryPopup')

const hasDefinition = ({ getters }: AppStore): boolean =>
  isExploreDataComplete(getters['WikiStore/dataForExplore']) && !getters['WikiStore/isExploreDefinitionEmpty']

const hasArticle = ({ getters }: AppStore): boolean =>
  getters['WikiStore/isValidWordsForWikiTerm'] &&
  Boolean(getters['WikiStore/wikiExplanations'].fullExplanation)

export const dictionaryTabs: DictionaryTab[] = [
  {
    id: LookupTabIds.EXPLORE,
    name: 'ReadModeSettingsMenu.exploreMode.label',
    emptyStateMessage: 'DictionaryPopup.emptyMessage.definition',
    settingsName: 'dictionaryMode',
    component: ExploreDefinitions,
    async initFn(store) {
      await store.dispatch('WikiStore/awaitExploreData')
      // The user may have changed the language since they selected the text.
      const language = store.getters['WikiStore/getTranslatorLanguage']
      store.commit('WikiStore/setTranslatorLanguageForExploreData', language)
      const data = store.getters['WikiStore/dataForExplore']
      if (isExploreDataComplete(data)) await store.dispatch('WikiStore/processExploreData', data)
    },
    hasContent: hasDefinition,
  },
  {
    id: LookupTabIds.WIKI,
    name: 'ReadModeSettingsMenu.wikiMode.label',
    emptyStateMessage: 'DictionaryPopup.emptyMessage.wiki',
    settingsName: 'wikiMode',
    component: Wiki,
    async initFn(store) {
      if (!store.getters['WikiStore/isValidWordsForWikiTerm']) return
      await store.dispatch('WikiStore/addWikiExplanation', store.getters['WikiStore/termForExplanation'])
      // If nothing was found, the store still has an article without a text.
      if (!hasArticle(store)) await store.dispatch('WikiStore/removeWikiExplanation')
    },
    hasContent: hasArticle,
  },
]

/** Looks up the selected text for a tab. Never rejects: if the lookup fails, the tab stays empty. */
export async function loadTab(tab: DictionaryTab, store: AppStore): Promise<void> {
  try {
    await tab.initFn(store)
  } catch (error) {
    logger.error(`Unable to load the tab "${tab.id}": ${error}`)
  }
}
