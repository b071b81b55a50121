import type { AppStore } from '@/core/store'
import { splitSlug } from '@/library/catalogue/splitSlug'

/** The name that an address of the catalogue holds. The library goes on in the language that it tells. */
export function applySlugLanguage({ getters, commit }: AppStore, address: string): string {
  // Some works are in languages that nobody can choose. In any other the whole library would be empty.
  const languages = [
    ...getters['ContextStore/getLibraryLanguages'],
    ...Object.keys(getters['LibraryStore/getLibraryState'].books.publicationsList),
  ]
  const { name, language } = splitSlug(address, languages)
  commit('ContextStore/setCurrentLanguage', language || 'en')
  return name
}
