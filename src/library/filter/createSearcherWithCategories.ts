import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { ReadStore } from '@/core/store'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import type { CategoryButton } from '@/library/filter/CategoryButton'

/** The searcher of the library with other categories; what its filter holds stays as it is. */
export function createSearcherWithCategories(
  { getters }: ReadStore,
  entries: CategoryButton[],
  slugs: string[],
): LibrarySearcher {
  const lang = getters['ContextStore/currentLanguageGetter']
  const searcher = getters['LibraryStore/getLibrarySearcher']
  const inForce = searcher?.lang === lang ? searcher : { state: ManagePublicationsStates.LIBRARY, lang }
  const categories = slugs.flatMap((slug) => entries.find((entry) => entry.slug === slug)?.name ?? [])
  return new LibrarySearcher({ ...inForce, categories })
}
