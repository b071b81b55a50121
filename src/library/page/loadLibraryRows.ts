import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, ReadStore } from '@/core/store'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { loadCatalogue } from '@/library/page/loadCatalogue'

type HeadLink = ReturnType<ReadStore['getters']['ContextStore/getPageCanonicalLinkSetting']>

const logger = getLogger('library')

/** The language of the address, where the library has it, stays chosen. */
function chooseLanguage(store: AppStore, code: string): string {
  if (store.getters['ContextStore/getLibraryLanguages'].includes(code)) {
    store.commit('ContextStore/setCurrentLanguage', code)
  }
  return store.getters['ContextStore/currentLanguageGetter']
}

/** What was searched in the same language is still searched. */
function getSearcher(store: AppStore, lang: string): LibrarySearcher {
  const searcher = store.getters['LibraryStore/getLibrarySearcher']
  return searcher?.lang === lang
    ? searcher
    : new LibrarySearcher({ state: ManagePublicationsStates.LIBRARY, lang })
}

/** Loads what the rows show, and gives the canonical link of the page. What is there already is renewed behind it. */
export async function loadLibraryRows(store: AppStore, code = ''): Promise<HeadLink> {
  const { getters, dispatch } = store
  const language = chooseLanguage(store, code)
  logger.info(`Get library language: ${language}`)
  await loadCatalogue(store)
  // Somebody may have chosen another one meanwhile.
  const shown = getters['ContextStore/currentLanguageGetter']
  await dispatch('LibraryStore/applyLibraryFilter', getSearcher(store, shown))
  const pageName = language === 'en' ? RouteNames.MANAGE_PUBLICATION : `library_${language}`
  return getters['ContextStore/getPageCanonicalLinkSetting'](pageName)
}
