import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { ReadStore } from '@/core/store'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import type { CategoryButton } from '@/library/filter/CategoryButton'

/** Creates a searcher for the selected categories. It keeps the other filters of the library. */
export function createSearcherWithCategories(
  { getters }: ReadStore,
  buttons: CategoryButton[],
  selectedSlugs: string[],
): LibrarySearcher {
  const lang = getters['ContextStore/currentLanguageGetter']
  const librarySearcher = getters['LibraryStore/getLibrarySearcher']
  // The filters of another language are not kept.
  const values =
    librarySearcher?.lang === lang ? librarySearcher : { state: ManagePublicationsStates.LIBRARY, lang }
  const categories = selectedSlugs
    .map((selectedSlug) => buttons.find(({ slug }) => slug === selectedSlug)?.name)
    .filter((name) => name !== undefined)
  return new LibrarySearcher({ ...values, categories })
}
