import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, ReadStore } from '@/core/store'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { loadCatalogue } from '@/library/page/loadCatalogue'

type HeadLink = ReturnType<ReadStore['getters']['ContextStore/getPageCanonicalLinkSetting']>

const logger = getLogger('library')

/** Switches to the language in the URL if the library has books in it. Returns the current language. */
function applyUrlLanguage(store: AppStore, languageInUrl: string): string {
  if (store.getters['ContextStore/getLibraryLanguages'].includes(languageInUrl)) {
    store.commit('ContextStore/setCurrentLanguage', languageInUrl)
  }
  return store.getters['ContextStore/currentLanguageGetter']
}

/** Returns the current searcher of the library if it is for this language, or else one that finds all books. */
function getSearcher(store: AppStore, lang: string): LibrarySearcher {
  const searcher = store.getters['LibraryStore/getLibrarySearcher']
  return searcher?.lang === lang
    ? searcher
    : new LibrarySearcher({ state: ManagePublicationsStates.LIBRARY, lang })
}

/** Loads the catalogue and shows it in the rows of the library page. Returns the canonical link of the page. */
export async function loadLibraryRows(store: AppStore, languageInUrl = ''): Promise<HeadLink> {
  const { getters, dispatch } = store
  const language = applyUrlLanguage(store, languageInUrl)
  logger.info(`Get library language: ${language}`)
  await loadCatalogue(store)
  // The user may have chosen another language while the catalogue was loading.
  const currentLanguage = getters['ContextStore/currentLanguageGetter']
  await dispatch('LibraryStore/applyLibraryFilter', getSearcher(store, currentLanguage))
  // The canonical link is that of the language with which the page was opened.
  const pageName = language === 'en' ? RouteNames.MANAGE_PUBLICATION : `library_${language}`
  return getters['ContextStore/getPageCanonicalLinkSetting'](pageName)
}
