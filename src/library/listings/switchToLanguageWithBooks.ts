import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { AppStore } from '@/core/store'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import type { ProfileFilter } from '@/library/listings/createProfileSearcher'

/**
 * Switches to another language if the author or genre has no books in the current one. Otherwise, users who come from a
 * book in another language would not find it on the page.
 */
export function switchToLanguageWithBooks({ getters, commit }: AppStore, filter: ProfileFilter): void {
  const values = { state: ManagePublicationsStates.LIBRARY, ...filter, isCollectionIncluded: true }
  const hasBooks = (lang: string): boolean =>
    getters['LibraryStore/searchPublications'](new LibrarySearcher({ ...values, lang })).length > 0
  const language = [
    getters['ContextStore/currentLanguageGetter'],
    ...Object.keys(getters['LibraryStore/getLibraryState'].books.publicationsList),
  ].find(hasBooks)
  if (language) commit('ContextStore/setCurrentLanguage', language)
}
