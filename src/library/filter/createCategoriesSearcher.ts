import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { ReadStore } from '@/core/store'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import type { CategoryEntry } from '@/library/filter/CategoryEntry'

/** The searcher of the library with other categories; what its filter holds stays as it is. */
export function createCategoriesSearcher(
  { getters }: ReadStore,
  entries: CategoryEntry[],
  slugs: string[],
): LibrarySearcher {
  const lang = getters['ContextStore/currentLanguageGetter']
  const searcher = getters['LibraryStore/getLibrarySearcher']
  const inForce = searcher?.lang === lang ? searcher : { state: ManagePublicationsStates.LIBRARY, lang }
  const categories = slugs.flatMap((slug) => entries.find((entry) => entry.slug === slug)?.name ?? [])
  return new LibrarySearcher({ ...inForce, categories })
}
