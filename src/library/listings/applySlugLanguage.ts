import type { AppStore } from '@/core/store'
import { splitSlug } from '@/library/catalogue/splitSlug'

/**
 * Switches the library to the language in a slug, such as "short-stories_de", or to English if it contains none.
 * Returns the slug without the language.
 */
export function applySlugLanguage({ getters, commit }: AppStore, slug: string): string {
  // The catalogue can contain books in languages that the user cannot select for the library.
  const languages = [
    ...getters['ContextStore/getLibraryLanguages'],
    ...Object.keys(getters['LibraryStore/getLibraryState'].books.publicationsList),
  ]
  const { name, language } = splitSlug(slug, languages)
  commit('ContextStore/setCurrentLanguage', language || 'en')
  return name
}
